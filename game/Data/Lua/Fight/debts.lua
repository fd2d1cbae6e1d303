-- The damage and healing of a skill are decided when it begins. They are kept here and paid out blow by blow as the
-- blows land. What is left over is paid at the end.
local screen = require "Fight/screen"

local debts = {}

-- By the unique id of the actor: { who, points for each blow, hit or heal of the rules, number of blows
-- landed, kind of armour for each blow }.
local open = {}

-- Begins a skill. "hits" and "heals" are those of rules:Play or rules:Dusk.
function debts.Owe(hits, heals, skill)
  open = {}
  for _, hit in ipairs(hits) do
    local actor = hit.target.actor
    open[actor:GetUniqueID()] = { who = hit.target, hit = hit, points = hit.hurts, landed = 0, armour = skill.armour }
    -- The actor must not fall before the last blow.
    actor:SetRoundResultHp(1)
  end
  for _, heal in ipairs(heals) do
    open[heal.target.actor:GetUniqueID()] = { who = heal.target, heal = heal, points = { heal.points }, landed = 0 }
  end
end

local function tell(debt)
  if debt.hit then
    screen.Hit(debt.hit, debt.landed)
  else
    screen.Heal(debt.heal)
  end
end

-- A blow has landed on somebody: returns its damage, or nil if no more is due.
function debts.Take(skill, action, team, seat)
  local victim = CS.ActorManager.Instance:GetActorByTeamAndSeat(team, seat)
  local debt = victim and open[victim:GetUniqueID()]
  if not debt or debt.landed >= #debt.points then
    return nil
  end
  debt.landed = debt.landed + 1
  local points = debt.points[debt.landed]
  tell(debt)
  if debt.heal then
    return { result = points }
  end
  if debt.hit.falls and debt.landed == #debt.points then
    victim:SetRoundResultHp(0)
  end
  local isMagic = debt.armour[debt.landed] == "MagicalDefense"
  return { result = -points, critical = debt.hit.lucky[debt.landed], physical = isMagic and 0 or -points, magical = isMagic and -points or 0 }
end

-- Pays out the rest at once.
local function pay(debt)
  local rest = 0
  for blow = debt.landed + 1, #debt.points do
    rest = rest + debt.points[blow]
  end
  debt.landed = #debt.points
  if rest > 0 then
    CS.FightLuaLogic.Instance:FightRoundHudText(debt.heal and 3 or 1, debt.heal and rest or -rest, debt.who.actor, false, false, nil)
  end
  if debt.hit and rest > 0 then
    debt.who.actor.m_stateManager:SendActionCommand "behit_middle"
  end
  tell(debt)
end

function debts.Settle()
  for _, debt in pairs(open) do
    if debt.landed < #debt.points then
      pay(debt)
    end
    local left = debt.hit and debt.hit.left or debt.who.hp
    if left > 0 then
      debt.who.actor.m_buffLogic:SetCurHp(left)
    end
  end
  open = {}
end

return debts
