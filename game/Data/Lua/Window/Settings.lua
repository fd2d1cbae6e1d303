-- What the player can choose. Each change counts at once and is kept.

local window = require "Common/window"
local text = require "Common/text"
local settings = require "Town/settings"
local session = require "Town/session"
local quit = require "Town/quit"

local card = this.Owner:Child("Card")

-- The preferences hold which item of the list was chosen, from 0 on. More of them may follow the same choice.
local function BindChoice(row, name, ...)
  local names = { name, ... }
  local list = card:Child(row .. "/Choice"):Get(CS.PopupList)
  list.onChange:Clear()
  list.selectedIndex = CS.ConfigDataManager.Instance.Preferences.runtimeSettings[name]
  list.onChange:Add(function()
    settings.Change(function(preferences)
      for _, it in ipairs(names) do
        preferences.runtimeSettings[it] = list.selectedIndex
      end
    end)
  end)
end

-- Heard while it still moves, by hand or by keys.
local function BindVolume(row, name)
  local slider = card:Child(row .. "/Slider"):Get(CS.Slider)
  slider.value = CS.ConfigDataManager.Instance.Preferences.audioSetting[name]
  local coin
  slider.onChange:Add(function()
    settings.Change(function(preferences) preferences.audioSetting[name] = slider.value end)
    if name == "sfxVolume" and not (coin and coin.IsPlaying) then
      coin = CS.SoundManager.Instance:PlaySound "Sound/coin-1"
    end
  end)
end

local function OpenAccount()
  local account = this:GetData "accountCache"
  CS.SceneCity.Instance:OnOpenChangeEntryPage(CS.System.Uri.EscapeDataString(this:GetData "town/name"), account.entryType, account.accessToken)
end

local function OpenNotices()
  CS.SceneCity.Instance:OpenNotify("/" .. CS.LocaleManager.Instance.Language .. "?from=settings", 0)
end

local function SignOut()
  this:BroadcastGameEvent("ShowMessageYesNo", text "Ask_SignOut", function(answer)
    if answer == "YES" then
      session.Forget()
      CS.GameGlobal.Instance:ResetGame()
    end
  end)
end

-- Texts that no template has follow the language too.
local function Write()
  card:Child("Picture/Choice"):Get(CS.PopupList).items = { text "Settings_QualityPlain", text "Settings_QualityFine" }
  -- Glowing lights and smooth edges cost as much as a larger picture.
  BindChoice("Picture", "resolution", "postEffect", "antiAlias")
  -- What follows the dash names the build's own content.
  local version = CS.ResourceManager.Instance.VersionInfo
  window.write(card:Child("Version"), text("Settings_Version", version.AppVersion:match "^[^-]*" .. "." .. version.PatchVersion))
end

function SetupWindow()
  window.closes(this.Owner)
  settings.BindLanguage(card:Child("Language/Choice"):Get(CS.PopupList), CS.UIBaseProcess.Instance.Owner)
  window.press(card:Child("Account"), OpenAccount)
  window.press(card:Child("Notices"), OpenNotices)
  window.press(card:Child("Rules"), settings.ShowRules)
  window.press(card:Child("SignOut"), SignOut)
  window.press(card:Child("Quit"), function() quit.Ask(this) end)
end

function InitWindow()
  BindChoice("Frames", "targetFramerate")
  BindVolume("Music", "bgmVolume")
  BindVolume("Sound", "sfxVolume")
  this:Bind("config/gamePreferences", Write, true)
end
