-- Lies beside the manager of requests and says what the servers refuse. A reply names its reason by the key of a text:
-- {"notify": {"code": "Error_PasswordDoNotMatch"}}, or "kick" in place of "notify".

local text = require "Common/text"
local ashore = require "Town/ashore"

local banner = 509

this:RegisterGameEvent("HandleBrannockError", function(arguments)
  local status, reply = arguments[0], arguments[1]
  local reason = reply.kick or reply.notify or { code = "Error_default" }
  if reply.kick then
    ashore(reason.code)
  elseif status == banner then
    this:BroadcastGameEvent("ShowHintText", text(reason.code))
  else
    this:BroadcastGameEvent("ShowMessageOK", text(reason.code))
  end
end)
