-- What a server's code means, in words. Servers know more codes than the game has texts; those are told by another text.
local text = require "Common/text"

return function(code, otherwise)
  code = tostring(code)
  return text(CS.LocaleManager.Instance:IsExist(code) and code or otherwise)
end
