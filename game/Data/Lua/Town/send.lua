-- Sends a change that must arrive even if the player closes the window that it comes from, and is in a fight by then.
local text = require "Common/text"
local window = require "Common/window"

-- For each change without an answer yet: what to call if the server can't be reached, and the path.
local waiting = {}

local manager = CS.UIWindowManager.Instance
manager:RegisterGameEvent("NetworkErrorNotResetGame", function(arguments)
  local address = arguments[0].AbsolutePath:gsub("/$", "")
  local lost = {}
  for fail, path in pairs(waiting) do
    if address:sub(-#path) == path then
      table.insert(lost, fail)
    end
  end
  for _, fail in ipairs(lost) do
    waiting[fail] = nil
    window.Hint(text "Error_default")
    fail()
  end
end)

-- verb is "Post" or "Patch". Calls done(reply), or failed() if the server has refused the change or can't be reached. The player is told.
-- With "locks", nothing can be pressed until then.
return function(path, verb, body, done, failed, locks)
  waiting[failed] = path
  local request = manager:GameRequest(path):SyncInput(locks or false):ResetGameWhenFailed(false)
  request[verb](request, body, function(reply)
    waiting[failed] = nil
    done(reply)
  end, function()
    waiting[failed] = nil
    failed()
    return false
  end)
end
