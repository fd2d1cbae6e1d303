-- Sends a change that must arrive even if the player closes the window that it comes from, and is in a fight by then.
local text = require "Common/text"
local window = require "Common/window"

-- For each request without an answer yet: what to call if the server can't be reached.
local waiting = {}

local manager = CS.UIWindowManager.Instance
manager:RegisterGameEvent("NetworkErrorNotResetGame", function(arguments)
  local request = arguments[1]
  local fail = waiting[request]
  if fail then
    waiting[request] = nil
    window.Hint(text "Error_default")
    fail()
  end
end)

-- verb is "Post" or "Patch". Calls done(reply), or failed() if the server has refused the change or can't be reached. The player is told.
-- With "locks", nothing can be pressed until then.
return function(path, verb, body, done, failed, locks)
  local request = manager:GameRequest(path):SyncInput(locks or false):ResetGameWhenFailed(false)
  waiting[request] = failed
  request[verb](request, body, function(reply)
    waiting[request] = nil
    done(reply)
  end, function()
    waiting[request] = nil
    failed()
    return false
  end)
end
