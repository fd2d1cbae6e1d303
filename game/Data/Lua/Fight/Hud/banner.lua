-- Says what is happening: a "Skill" below, "News" above, in sea glass if it is a "Breath". It opens, stays and goes.
local motion = require "Common/motion"

local banner = {}
banner.__index = banner

local opening, staying = 0.2, 0.8
local reading = 1.6 -- news stays longer
local cloths = { Skill = "banner", News = "banner", Breath = "banner-breath" }

function banner.New(script, place)
  return setmetatable({ script = script, place = place, told = {} }, banner)
end

function banner:Tell(kind, words)
  local name = kind == "Skill" and kind or "News"
  local place = self.place:Child(name)
  local cloth, label = place:Child "Cloth", place:Child("Cloth/Text"):Get(CS.Label)
  label.text = words
  local sprite = cloth:Get(CS.SpriteWidget)
  sprite.spriteName, sprite.width = cloths[kind], math.max(math.ceil(label.printedSize.X) + 260, 480)
  place.Active = true
  cloth.Transform.LocalScale = CS.Vector3(0, 1, 1)
  motion.Grow(cloth, 1, opening)
  local number = (self.told[name] or 0) + 1
  self.told[name] = number
  self.script:DelayInvokeInScaledSeconds(opening + (name == "Skill" and staying or reading), function()
    if number == self.told[name] then
      place.Active = false
    end
  end)
end

-- What lies below makes room for the hand.
function banner:Clear()
  self.place:Child("Skill").Active = false
end

return banner
