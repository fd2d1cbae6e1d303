-- Reads from "FightInitInfo" which fight to begin: { stage = 1, line = { 1002, 1001, 1003, 1004 }, ready = …, seed = …,
-- pad = true }. The last in line is on call. Without a line it is that of a new player.
local book = require "Fight/book"

return function(component)
  local set = component:GetData "FightInitInfo" or {}
  local people = {}
  for seat, id in ipairs(set.line or { 1002, 1001, 1003, 1004 }) do
    people[seat] = book.people[id]
  end
  math.randomseed(set.seed or CS.Chance.Below(1 << 30))
  return { stage = tonumber(CS.GameLoading.Instance.StageName), people = people, ready = set.ready }
end
