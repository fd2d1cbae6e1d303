-- Tells the player why a server has refused a request. Runs on the object of the request manager. A reply gives the
-- reason as the key of a text: {"notify": {"code": "Error_PasswordDoNotMatch"}}, or "kick" instead of "notify".

local signOut = require "Town/signOut"
local explain = require "Town/explain"

local hintStatus = 509 -- with this HTTP status the reason is only a hint

this:RegisterGameEvent("HandleBrannockError", function(arguments)
  local status, reply = arguments[0], arguments[1]
  if reply.kick then
    return signOut(reply.kick.code)
  end
  local notice = reply.notify or {}
  local why = explain(notice.code, "Error_default", notice.banReason, notice.banTime)
  this:BroadcastGameEvent(status == hintStatus and "ShowHintText" or "ShowMessageOK", why)
end)
