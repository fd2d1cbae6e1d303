-- The quay behind the login card, alive. The film is drawn for the place to which the quay has glided: it fades in over the quay, and is gone
-- as long as somebody drags that aside.

local tables = require "Common/tables"

-- In seconds.
local appearing = 0.4

-- Beside the music.
local loudness = 0.8

-- Out of sight, but drawn: a film that nobody draws rests, and would have to catch up.
local hidden = 0.004

local screen = this.Owner:Get(CS.TextureWidget)
local panel = this.Owner:Get(CS.Panel)
local film = this.Owner:Get(CS.VideoPlayer)
local quay = this.Owner.Transform.Parent.Owner:Child("Quay"):Get(CS.LuaInjector).Sandbox
local volume, heard = 0, 0

local function named(kind)
  local row = tables.LaunchConfig[kind]
  return row and row.values[1]
end

function Begin()
  local path = named(CS.LaunchConfigType.LoginVideo)
  if not path then
    return
  end
  quay.Return()
  CS.ResourceManager.Instance:Preload(path, function(found)
    if not film:IsNull() then
      film.Film = found
      film:Play()
    end
  end)
end

function Create()
  film:add_Prepared(function() screen.mainTexture = film.Texture end)
  this:Bind("config/gamePreferences", function(preferences)
    volume = named(CS.LaunchConfigType.LoginSound) == named(CS.LaunchConfigType.LoginVideo) and preferences.audioSetting.sfxVolume * loudness or 0
  end, true)
end

-- Wide windows show more of the quay than the film does: there its edges fade into it.
local function isWide()
  return screen.width < CS.UIBaseProcess.DesignHeight * CS.UIBaseProcess.AdaptedAspect - 1
end

-- Another window may have hidden this one.
function Enable()
  screen.alpha, heard = 0, 0
  quay.Cover(false)
  if film.Film then
    film:Play()
  end
end

function Frame(delta)
  if not screen.mainTexture then
    return
  end
  local step = delta / appearing
  screen.alpha = quay.IsAside() and hidden or math.min(1, screen.alpha + step)
  panel.clips = isWide()
  quay.Cover(screen.alpha == 1 and not panel.clips)
  heard = math.min(1, heard + step)
  film.Volume = volume * heard
end
