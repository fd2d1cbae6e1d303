-- What the player has chosen. Everybody reads it at "config/gamePreferences"; to change it, change the table and hand it to
-- CS.ConfigDataManager.Instance.SetPreferences, which also saves it.

local path = CS.ResourceManager.Instance:GetWritablePath("Preferences")
local preferences

-- Chinese where it is spoken, else English.
local function systemLanguage()
  local country = CS.NativeInterface.External_GetLocaleCountryCode()
  return (country == "CN" or country == "TW" or country == "HK") and "zh" or "en"
end

-- What somebody has who has chosen nothing.
local function defaultPreferences()
  local language = systemLanguage()
  return {
    language = language,
    currentLocale = language,
    runtimeSettings = { resolution = 1, targetFramerate = 1 },
    audioSetting = { bgmVolume = 0.7, sfxVolume = 1 },
    fight = {},
    ready = {},
    results = {},
  }
end

-- Another version of the game may have kept less, or something else under the same name.
local function complete(kept, defaults)
  for name, default in pairs(defaults) do
    if type(kept[name]) ~= type(default) then
      kept[name] = default
    elseif type(default) == "table" then
      complete(kept[name], default)
    end
  end
  return kept
end

local function publish()
  this:SetData("config/gamePreferences", preferences)
end

function LoadPreferences()
  local isWhole, saved = pcall(function() return CS.LuaManager.Instance:LoadFromFile(path) end)
  preferences = complete(isWhole and saved or {}, defaultPreferences())
  publish()
end

function GetPreferences()
  return preferences
end

function SetPreferences(changed)
  preferences = changed
  CS.LuaManager.Instance:SaveToFile(preferences, path)
  publish()
end

-- Keeps the fetched configuration from being edited by accident. It hides nothing.
function GetSalt()
  return 0x1A47E12
end
