-- Returns the text for a server's error code. If the game has none for it, "otherwise" is the key of the text to return. A ban
-- can add a reason in the server's own words, and the time when it ends, in seconds since 1970.
local text = require "Common/text"

return function(code, otherwise, ban, ends)
  code = tostring(code)
  local words = { text(CS.LocaleManager.Instance:IsExist(code) and code or otherwise) }
  if ban and ban ~= "" then
    table.insert(words, ban)
  end
  -- Some servers count in milliseconds. That would be no date at all.
  if ends and ends > 0 and ends < 1 << 32 then
    table.insert(words, text("Message_Until", CS.GameTime.UtcToLocal(ends):ToString("yyyy-MM-dd HH:mm")))
  end
  return table.concat(words, "\n")
end
