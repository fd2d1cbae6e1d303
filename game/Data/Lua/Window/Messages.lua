-- Runs on the object of the window manager. Shows messages one after the other, for the events "ShowMessageOK" (text,
-- callback) and "ShowMessageYesNo" (text, callback). The callback is optional and gets "OK", "YES" or "NO".

local window = require "Common/window"

local waiting = {}
local isShown = false
local isWaiting = false

local function showNext()
  if isShown or #waiting == 0 then
    return
  end
  isShown = true
  local message = table.remove(waiting, 1)
  window.Open("Message", message.text, message.asks, function(answer)
    isShown = false
    if message.callback then
      message.callback(answer)
    end
    showNext()
  end)
end

local function listen(event, asks)
  this:RegisterGameEvent(event, function(arguments)
    table.insert(waiting, { text = arguments[0], asks = asks, callback = arguments.Length > 1 and arguments[1] or nil })
    showNext()
  end)
end

listen("ShowMessageOK", false)
listen("ShowMessageYesNo", true)

-- "ShowHintText" (text) shows a line that disappears by itself.
this:RegisterGameEvent("ShowHintText", function(arguments)
  window.Open("Hint", arguments[0])
end)

-- A longer load shows its progress.
this:RegisterGameEvent("LoadingDetailStart", function() window.Open "Loading" end)

-- While the game waits for a server, a scene or a purchase, the player can't press anything. The
-- fade covers the screen by itself.
this:Bind("LockInputFlags", function(flags)
  if (flags or 0) & ~CS.LockInputFlag.Fade ~= 0 then
    if not isWaiting then
      isWaiting = true
      window.Open("Waiting")
    end
  elseif isWaiting then
    isWaiting = false
    window.Close("Waiting")
  end
end, true)
