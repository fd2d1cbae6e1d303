-- What the player can choose. Each change counts at once and is kept.

local window = require "Common/window"
local text = require "Common/text"
local settings = require "Town/settings"
local session = require "Town/session"
local quit = require "Town/quit"

local card = this.Owner:Child("Card")

-- The preferences hold which item of the list was chosen, from 0 on. More of them may follow the same choice.
local function bindChoice(row, name, ...)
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
local function bindVolume(row, name)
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

local function openAccount()
  local account = this:GetData "accountCache"
  CS.SceneCity.Instance:OnOpenChangeEntryPage(CS.System.Uri.EscapeDataString(this:GetData "town/name"), account.entryType, account.accessToken)
end

local function openNotices()
  CS.SceneCity.Instance:OpenNotify("/" .. CS.LocaleManager.Instance.Language .. "?from=settings", 0)
end

local function signOut()
  this:BroadcastGameEvent("ShowMessageYesNo", text "Ask_SignOut", function(answer)
    if answer == "YES" then
      session.Forget()
      CS.GameGlobal.Instance:ResetGame()
    end
  end)
end

-- Texts that no template has follow the language too.
local function write()
  card:Child("Picture/Choice"):Get(CS.PopupList).items = { text "Settings_QualityPlain", text "Settings_QualityFine" }
  -- Glowing lights and smooth edges cost as much as a larger picture.
  bindChoice("Picture", "resolution", "postEffect", "antiAlias")
  -- What follows the dash names the build's own content.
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
  window.Press(card:Child("Quit"), function() quit.Ask(this) end)
end

function InitWindow()
  bindChoice("Frames", "targetFramerate")
  bindVolume("Music", "bgmVolume")
  bindVolume("Sound", "sfxVolume")
  this:Bind("config/gamePreferences", write, true)
end
