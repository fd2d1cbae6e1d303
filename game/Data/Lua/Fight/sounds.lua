-- Loads the sounds of a fight in advance, so that none is loaded in the middle of a blow.
local variants = require "Common/variants"

local function load(name)
  local manager = CS.SoundManager.Instance
  if manager then
    manager:GetSoundClip(name)
  end
end

-- The sounds of windows and of kites.
local others = {
  "back", "bell-breath", "bell-speaks", "call-fourth", "card-choose", "card-deal", "card-lay", "card-refuse", "coin", "count-fall", "count-zero",
  "countdown-tick", "crab-speaks", "healed", "kite-hit", "kite-throw", "lamp", "lamp-full", "lamp-spent", "last-blow", "moth-speaks", "wave-arrives",
}

local sounds = {}

function sounds.OfWindows()
  load "Music/win"
  load "Music/lose"
  for _, name in ipairs(others) do
    for number = 1, variants[name] or 1 do
      load("Sound/" .. (variants[name] and name .. "-" .. number or name))
    end
  end
end

-- Loads the sounds of an actor's actions.
function sounds.Of(actions)
  for _, action in pairs(actions) do
    for _, sound in pairs(action.mData.Audio) do
      for _, path in pairs(sound.Path) do
        load(path)
      end
    end
    for _, path in pairs(action.mData.HitAudio.Path) do
      load(path)
    end
  end
end

return sounds
