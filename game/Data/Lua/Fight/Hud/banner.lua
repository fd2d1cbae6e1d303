-- Announces what happens in a fight. kind is "Skill", which shows at the bottom, or "News" or "Breath", which show at
-- the top, a breath in the colour of sea glass. A banner opens, stays for a moment and disappears.
local motion = require "Common/motion"

local banner = {}
banner.__index = banner

local openSeconds, skillSeconds = 0.2, 0.8
local newsSeconds = 1.6
local sprites = { Skill = "banner", News = "banner", Breath = "banner-breath" }

function banner.New(script, place)
  return setmetatable({ script = script, place = place, told = {} }, banner)
end

function banner:Tell(kind, words)
  local name = kind == "Skill" and kind or "News"
  local place = self.place:Child(name)
  local cloth, label = place:Child "Cloth", place:Child("Cloth/Text"):Get(CS.Label)
  label.text = words
  local sprite = cloth:Get(CS.SpriteWidget)
  sprite.spriteName, sprite.width = sprites[kind], math.max(math.ceil(label.printedSize.X) + 260, 480)
  place.Active = true
  cloth.Transform.LocalScale = CS.Vector3(0, 1, 1)
  motion.Grow(cloth, 1, openSeconds)
  local number = (self.told[name] or 0) + 1
  self.told[name] = number
  self.script:DelayInvokeInScaledSeconds(openSeconds + (name == "Skill" and skillSeconds or newsSeconds), function()
    if number == self.told[name] then
      place.Active = false
    end
  end)
end

-- Hides the banner at the bottom, where the hand appears.
function banner:Clear()
  self.place:Child("Skill").Active = false
end

return banner
