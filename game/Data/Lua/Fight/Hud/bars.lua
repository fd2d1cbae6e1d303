-- The bars at the upper edge: friends on the left, and on the right the foe that will be hit.
local health = require "Fight/Hud/health"
local names = require "Fight/Hud/names"
local window = require "Common/window"

local bars = {}
bars.__index = bars

function bars.New(friends, targetBar)
  return setmetatable({ friends = friends, targetBar = targetBar, rows = {} }, bars)
end

-- Shows who somebody is, with their health.
function bars.Show(bar, who)
  bar:Child("Face"):Get(CS.SpriteWidget).spriteName = "face-" .. (who.kind or who.person).name
  window.Write(bar:Child("Name"), names.Of(who))
  health.Show(bar, who.hp, who.full)
end

function bars:Begin(fight)
  for seat, friend in ipairs(fight.friends) do
    self.rows[friend] = self.friends:Child(seat)
    bars.Show(self.rows[friend], friend)
  end
  local onCall = self.friends:Child "OnCall"
  onCall.Active = fight.onCall ~= nil
  if fight.onCall then
    onCall:Get(CS.SpriteWidget).spriteName = "face-" .. fight.onCall.name
    window.Write(onCall:Child("Name"), names.Of(fight.onCall))
  end
end

-- Shows the foe with the most health among those that a choice will hit, until the turn ends.
function bars:ShowTarget(foes)
  local most
  for _, foe in ipairs(foes) do
    most = (not most or foe.hp > most.hp) and foe or most
  end
  self.target, self.targetBar.Active = most, most ~= nil
  if most then
    bars.Show(self.targetBar, most)
  end
end

function bars:Change(who, left)
  local bar = self.rows[who] or self.target == who and self.targetBar
  if bar then
    health.Change(bar, left, who.full)
  end
end

-- Shows or hides the sign of a friend who marches in step, and so hits harder. Returns true if the sign is new.
function bars:March(friend, on)
  local mood = self.rows[friend]:Child "Mood"
  local isNew = on and not mood.Active
  mood.Active = on
  return isNew
end

return bars
