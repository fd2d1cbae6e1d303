-- Loads the sounds of a fight, so that none is loaded in the middle of a blow.
local function load(name)
  local manager = CS.SoundManager.Instance
  if manager then
    manager:GetSoundClip(name)
  end
end

-- What windows and kites let be heard, and how many there are of each; 0 for one without a number.
local others = {
  ["back"] = 0, ["bell-breath"] = 0, ["bell-speaks"] = 3, ["call-fourth"] = 0, ["card-choose"] = 2, ["card-deal"] = 3, ["card-lay"] = 3, ["card-refuse"] = 0,
  ["coin"] = 3, ["count-fall"] = 3, ["count-zero"] = 0, ["countdown-tick"] = 0, ["crab-speaks"] = 3, ["healed"] = 3, ["kite-hit"] = 3, ["kite-throw"] = 3,
  ["lamp"] = 6, ["lamp-full"] = 0, ["lamp-spent"] = 0, ["last-blow"] = 0, ["moth-speaks"] = 3, ["wave-arrives"] = 0,
}

local sounds = {}

function sounds.OfWindows()
  load "Music/win"
  load "Music/lose"
  for name, count in pairs(others) do
    for number = 1, math.max(count, 1) do
      load("Sound/" .. (count > 0 and name .. "-" .. number or name))
    end
  end
end

-- What somebody's actions let be heard.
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
