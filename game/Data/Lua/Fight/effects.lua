-- Creates the effects of a fight in advance, so that none is created in the middle of a blow: as many of each as can be
-- seen at once. An effect that isn't listed is created when it first shows.
local logic, pool = CS.GameLogic, CS.EffectPoolManager.Instance

-- Lists, since `pairs` goes through names in another order in each run: the same fight would then have other sparks.
local front = {
  "pole-hit", 6, "peel-hit", 4, "kite-hit", 6, "drum-wave", 3, "heal", 4, "moth-dust", 4, "crab-snap", 2, "bell-toll", 4,
  "closing-bell", 1, "death-fade", 6,
}
local cards = { "P_CardEffect1", 4, "P_CardEffect2", 3, "P_CardEffect3", 4, "P_CardEffect4", 3, "P_CardLink1", 4, "P_CardLink2", 4 }
local behind = { "kite-trail", 30, "heal-behind", 4 }

local function create(effects, layer, order)
  for i = 1, #effects, 2 do
    pool:AddEffect(effects[i], effects[i + 1], layer, order, false)
  end
end

return function()
  -- Fallen foes flash in the colour of a lamp, instead of a white that outshines everything.
  CS.GameDefine.g_WhiteColor2D = CS.Color(0.75, 0.7, 0.6, 1)
  create(front, logic.g_EFFECT_FRONT, 0)
  create(cards, logic.g_DEFAULT, 1)
  create(behind, logic.g_EFFECT_BEHIND, 0)
end
