-- Plays one of the game's sounds: sound "card-deal". If it has variants, a random one. The random numbers
-- are not those of the fight's rules.
local variants = require "Common/variants"

return function(name)
  local count = variants[name]
  CS.SoundManager.Instance:PlaySound("Sound/" .. (count and name .. "-" .. CS.Chance.Below(count) + 1 or name))
end
