-- Makes the effects of a fight ready, so that none is made in the middle of a blow: as many of each as were ever seen at once.
local logic, pool = CS.GameLogic, CS.EffectPoolManager.Instance

local front = {
  ["pole-hit"] = 6, ["peel-hit"] = 4, ["kite-hit"] = 6, ["drum-wave"] = 3, ["heal"] = 4, ["moth-dust"] = 4, ["crab-snap"] = 2, ["bell-toll"] = 4,
  ["closing-bell"] = 1, ["death-fade"] = 6,
}
local behind = { ["kite-trail"] = 30, ["heal-behind"] = 4 }

return function()
  for name, count in pairs(front) do
    pool:AddEffect(name, count, logic.g_EFFECT_FRONT, 0, false)
  end
  for name, count in pairs(behind) do
    pool:AddEffect(name, count, logic.g_EFFECT_BEHIND, 0, false)
  end
end
