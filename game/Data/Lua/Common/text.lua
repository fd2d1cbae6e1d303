-- Returns a text in the player's language, with its placeholders filled in:
--
--   local text = require "Common/text"
--   label.text = text("Hint_GotThing", "Lamp oil", 3)
return function(key, ...)
  return CS.LocaleManager.Instance:GetStringFormat(key, ...)
end
