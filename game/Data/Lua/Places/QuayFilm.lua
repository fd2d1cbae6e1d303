-- Plays a film of the quay behind the login card. It was drawn for the position to which the quay glides back, so it
-- fades in over the quay and hides while the player drags the quay aside.

local tables = require "Common/tables"

-- Seconds in which the film fades in.
local appearing = 0.4

-- The volume of the film, compared with other sounds.
local loudness = 0.8

-- This alpha is invisible, but the film is still drawn: otherwise it would pause and have to catch up.
local hidden = 0.004

local screen = this.Owner:Get(CS.TextureWidget)
local panel = this.Owner:Get(CS.Panel)
local film = this.Owner:Get(CS.VideoPlayer)
local quay = this.Owner.Transform.Parent.Owner:Child("Quay"):Get(CS.LuaInjector).Sandbox
local volume, heard = 0, 0

local function configured(kind)
  local row = tables.LaunchConfig[kind]
  return row and row.values[1]
end

function Begin()
  local path = configured(CS.LaunchConfigType.LoginVideo)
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
    volume = configured(CS.LaunchConfigType.LoginSound) == configured(CS.LaunchConfigType.LoginVideo) and preferences.audioSetting.sfxVolume * loudness or 0
  end, true)
end

-- Whether the window shows more of the quay than the film does. The film then fades out at its edges.
local function isWide()
  return screen.width < CS.UIBaseProcess.DesignHeight * CS.UIBaseProcess.AdaptedAspect - 1
end

-- Also runs when a window that has hidden this one closes.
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
