-- Lies beside the manager of requests and says what the servers refuse. A reply names its reason by the key of a text:
-- {"notify": {"code": "Error_PasswordDoNotMatch"}}, or "kick" in place of "notify".

local signOut = require "Town/signOut"
local explain = require "Town/explain"

local banner = 509

this:RegisterGameEvent("HandleBrannockError", function(arguments)
  local status, reply = arguments[0], arguments[1]
  if reply.kick then
    return signOut(reply.kick.code)
  end
  local notice = reply.notify or {}
  local why = explain(notice.code, "Error_default", notice.banReason, notice.banTime)
  this:BroadcastGameEvent(status == banner and "ShowHintText" or "ShowMessageOK", why)
end)
