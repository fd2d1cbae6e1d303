-- The player's settings. Scripts read them at "config/gamePreferences". To change them, change the table and pass it to
-- CS.ConfigDataManager.Instance.SetPreferences, which also saves it.

-- The file must keep this name: any other would be deleted when the player connects to another server (DataFolder.cs).
local path = CS.ResourceManager.Instance:GetWritablePath("Preferences")
local preferences

-- Chinese in the countries where it is spoken, otherwise English.
local function systemLanguage()
  local country = CS.NativeInterface.External_GetLocaleCountryCode()
  return (country == "CN" or country == "TW" or country == "HK") and "zh" or "en"
end

-- The settings of a new player.
local function defaultPreferences()
  local language = systemLanguage()
  return {
    language = language,
    currentLocale = language,
    runtimeSettings = {
      resolution = 1, targetFramerate = 1, postEffect = 1, antiAlias = 1, sceneEffect = 1, roleQuality = 1, shadowQuality = 1,
    },
    audioSetting = { bgmVolume = 0.7, sfxVolume = 1 },
    fight = {},
    ready = {},
    results = {},
  }
end

-- Replaces settings that are missing or of the wrong type: another version of the game may have saved the file.
local function complete(saved, defaults)
  for name, default in pairs(defaults) do
    if type(saved[name]) ~= type(default) then
      saved[name] = default
    elseif type(default) == "table" then
      complete(saved[name], default)
    end
  end
  return saved
end

local function publish()
  this:SetData("config/gamePreferences", preferences)
end

function LoadPreferences()
  local isWhole, saved = pcall(function() return CS.LuaManager.Instance:LoadFromFile(path) end)
  preferences = complete(isWhole and saved or {}, defaultPreferences())
  -- The game may no longer have the saved language.
  if #CS.ResourceManager.Instance:FindAll("Data/Localization/localization_" .. preferences.language) == 0 then
    preferences.language = systemLanguage()
  end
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

-- Masks the saved configuration, against accidental changes only. It is no secret.
function GetSalt()
  return 0x1A47E12
end
