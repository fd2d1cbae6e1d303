-- What the player has chosen. Everybody reads it at "config/gamePreferences"; to change it, change the table and hand it to
-- CS.ConfigDataManager.Instance.SetPreferences, which also saves it.

local path = CS.ResourceManager.Instance:GetWritablePath("Preferences")
local preferences

-- Chinese where it is spoken, else English.
local function Language()
  local country = CS.NativeInterface.External_GetLocaleCountryCode()
  return (country == "CN" or country == "TW" or country == "HK") and "zh" or "en"
end

local function Publish()
  this:SetData("config/gamePreferences", preferences)
end

function LoadPreferences()
  local isWhole, saved = pcall(function() return CS.LuaManager.Instance:LoadFromFile(path) end)
  preferences = isWhole and saved or {}
  preferences.language = preferences.language or Language()
  preferences.currentLocale = preferences.currentLocale or preferences.language
  preferences.runtimeSettings = preferences.runtimeSettings or { resolution = 1, targetFramerate = 1 }
  preferences.audioSetting = preferences.audioSetting or { bgmVolume = 0.7, sfxVolume = 1 }
  Publish()
end

function GetPreferences()
  return preferences
end

function SetPreferences(changed)
  preferences = changed
  CS.LuaManager.Instance:SaveToFile(preferences, path)
  Publish()
end

-- Keeps the fetched configuration from being edited by accident. It hides nothing.
function GetSalt()
  return 0x1A47E12
end
