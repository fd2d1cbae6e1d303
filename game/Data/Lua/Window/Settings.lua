-- The settings. Each change takes effect at once and is saved.

local window = require "Common/window"
local text = require "Common/text"
local settings = require "Town/settings"
local session = require "Town/session"

local card = this.Owner:Child("Card")

-- Connects a list to a setting, which stores the index of the chosen item. Further settings may get the same value.
local function bindChoice(row, name, ...)
  local names = { name, ... }
  local list = card:Child(row .. "/Choice"):Get(CS.PopupList)
  list.onChange:Clear()
  list.selectedIndex = CS.ConfigDataManager.Instance.Preferences.runtimeSettings[name]
  list.onChange:Add(function()
    settings.Change(function(preferences)
      for _, setting in ipairs(names) do
        preferences.runtimeSettings[setting] = list.selectedIndex
      end
    end)
  end)
end

-- Connects a slider to a volume. While it moves, a sound lets the player hear the new volume.
local function bindVolume(row, name)
  local slider = card:Child(row .. "/Slider"):Get(CS.Slider)
  slider.value = CS.ConfigDataManager.Instance.Preferences.audioSetting[name]
  local coin
  slider.onChange:Set(function()
    settings.Change(function(preferences) preferences.audioSetting[name] = slider.value end)
    if name == "sfxVolume" and not (coin and coin.IsPlaying) then
      coin = CS.SoundManager.Instance:PlaySound "Sound/coin-1"
    end
  end)
end

local function openAccount()
  local account = this:GetData "accountCache"
  CS.SceneCity.Instance:OnOpenChangeEntryPage(CS.System.Uri.EscapeDataString(this:GetData "town/name"), account.entryType, account.accessToken)
end

local function openNotices()
  CS.SceneCity.Instance:OpenNotify("/?from=settings", 0)
end

local function signOut()
  window.Ask(text "Ask_SignOut", function()
    session.Forget()
    CS.GameGlobal.Instance:ResetGame()
  end)
end

-- Writes the texts that are in no template. Also runs when the language changes.
local function write()
  card:Child("Picture/Choice"):Get(CS.PopupList).items = { text "Settings_QualityPlain", text "Settings_QualityFine" }
  -- These two effects need as much power as a larger picture, so they follow the same choice.
  bindChoice("Picture", "resolution", "postEffect", "antiAlias")
  -- The part after the dash only names the content of the build.
  local version = CS.ResourceManager.Instance.VersionInfo
  window.Write(card:Child("Version"), text("Settings_Version", version.AppVersion:match "^[^-]*" .. "." .. version.PatchVersion))
end

function SetupWindow()
  window.Closes(this.Owner)
  settings.BindLanguage(card:Child("Language/Choice"):Get(CS.PopupList), CS.UIBaseProcess.Instance.Owner)
  window.Press(card:Child("Account"), openAccount)
  window.Press(card:Child("Notices"), openNotices)
  window.Press(card:Child("Rules"), settings.ShowRules)
  window.Press(card:Child("SignOut"), signOut)
  window.Press(card:Child("Quit"), function() window.Ask(text "Ask_Quit", CS.Application.Quit) end)
end

function InitWindow()
  bindChoice("Frames", "targetFramerate")
  bindVolume("Music", "bgmVolume")
  bindVolume("Sound", "sfxVolume")
  this:Bind("config/gamePreferences", write, true)
end
