-- Says what is happening: "Skill" below, "Warning" above. It opens, stays and goes.
local motion = require "Common/motion"

local banner = {}
banner.__index = banner

local opening, staying = 0.2, 0.8

function banner.New(script, place)
  return setmetatable({ script = script, place = place, told = {} }, banner)
end

function banner:Tell(kind, words)
  local place = self.place:Child(kind)
  local cloth, label = place:Child("Cloth"), place:Child("Cloth/Text"):Get(CS.Label)
  label.text = words
  cloth:Get(CS.SpriteWidget).width = math.max(math.ceil(label.printedSize.X) + 260, 480)
  place.Active = true
  cloth.Transform.LocalScale = CS.Vector3(0, 1, 1)
  motion.grow(cloth, 1, opening)
  local number = (self.told[kind] or 0) + 1
  self.told[kind] = number
  self.script:DelayInvokeInScaledSeconds(opening + staying, function()
    if number == self.told[kind] then
      place.Active = false
    end
  end)
end

return banner
