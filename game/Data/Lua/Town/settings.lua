-- What the player has chosen, where windows let them choose.
local text = require "Common/text"

local settings = {}

-- Calls change with the preferences, then saves and applies them.
function settings.Change(change)
  local manager = CS.ConfigDataManager.Instance
  local preferences = manager.Preferences
  change(preferences)
  manager.SetPreferences(preferences)
end

-- The list chooses among the languages of the game; what stands in the window follows at once.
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
    settings.Change(function(preferences) preferences.language = codes[list.value] end)
    for _, label in pairs(owner:GetAllBelow(CS.Localize, true)) do
      label:Refresh()
    end
  end)
end

-- What players agree to when they come in.
function settings.ShowRules()
  local rules = CS.DataBindingManager.Instance:GetData "UserAgreement"
  CS.GameEvent.Instance:Broadcast("ShowMessageOK", rules and rules:match "^(.-)%s*$" or text "Page_NotFound")
end

return settings
