-- Sends a change that must arrive even if the player closes the window that it comes from, and is in a fight by then.
local text = require "Common/text"
local window = require "Common/window"

-- For each change without an answer yet, by its number: what to call if the server can't be reached.
local waiting = {}
local count = 0

local manager = CS.UIWindowManager.Instance
manager:RegisterGameEvent("NetworkErrorNotResetGame", function(arguments)
  local change = arguments[0].Fragment
  local fail = waiting[change]
  if fail then
    waiting[change] = nil
    window.Hint(text "Error_default")
    fail()
  end
end)

-- verb is "Post" or "Patch". Calls done(reply), or failed() if the server has refused the change or can't be reached. The player is told.
-- With "locks", nothing can be pressed until then.
return function(path, verb, body, done, failed, locks)
  -- The number at the end of the address tells changes to the same path apart. It isn't sent to the server.
  count = count + 1
  local change = "#" .. count
  waiting[change] = failed
  local request = manager:GameRequest(path .. change):SyncInput(locks or false):ResetGameWhenFailed(false)
  request[verb](request, body, function(reply)
    waiting[change] = nil
    done(reply)
  end, function()
    waiting[change] = nil
    failed()
    return false
  end)
end
