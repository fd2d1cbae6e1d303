-- Functions for windows in which players change their settings.
local text = require "Common/text"
local window = require "Common/window"

local settings = {}

-- Calls change with the preferences, then saves and applies them.
function settings.Change(change)
  local manager = CS.ConfigDataManager.Instance
  local preferences = manager.Preferences
  change(preferences)
  manager.SetPreferences(preferences)
end

-- Fills a PopupList with the languages of the game. When the player chooses one, the texts in the window change at once.
function settings.BindLanguage(list, owner)
  local items, codes = {}, {}
  for code, name in pairs(CS.LocaleManager.Instance:GetLanguages()) do
    items[#items + 1], codes[name] = name, code
    if code == CS.ConfigDataManager.Instance.Preferences.language then
      list.value = name
    end
  end
  list.items = items
  list.onChange:Add(function()
    settings.Change(function(preferences)
      preferences.language = codes[list.value]
      -- From the next start on, this selects the entry in the server's config.json, and so the language of the house rules.
      preferences.currentLocale = preferences.language
    end)
    for _, label in pairs(owner:GetAllBelow(CS.Localize, true)) do
      label:Refresh()
    end
  end)
end

-- Shows the rules to which players agree when they sign in.
function settings.ShowRules()
  local rules = CS.DataBindingManager.Instance:GetData "UserAgreement"
  -- The login page of a hotel's network may have come instead.
  local isPage = rules and rules:match "^%s*<"
  window.Open("Rules", rules and not isPage and rules:match "^(.-)%s*$" or text "Page_NotFound")
end

return settings
