-- Returns a text in the player's language, with its placeholders filled in:
--
--   local text = require "Common/text"
--   label.text = text("Hint_GotThing", "Lamp oil", 3)
--
-- A key without a text is returned as it is, such as the name of a player, which may contain any brackets.
return function(key, ...)
  local texts = CS.LocaleManager.Instance
  return select("#", ...) > 0 and texts:GetStringFormat(key, ...) or texts:GetString(key)
end
