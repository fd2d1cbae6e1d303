-- Plays one of the game's sounds. Of several alike any: sound "card-deal". These dice are not those of the rules.
local variants = require "Common/variants"

return function(name)
  local count = variants[name]
  CS.SoundManager.Instance:PlaySound("Sound/" .. (count and name .. "-" .. CS.Chance.Below(count) + 1 or name))
end
