-- Lies beside the window manager and puts what the game has to say before the player, one after the other:
-- "ShowMessageOK" (text, callback) and "ShowMessageYesNo" (text, callback). The callback, if there is one, gets "OK",
-- "YES" or "NO".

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

-- A line that needs no answer: "ShowHintText" (text).
this:RegisterGameEvent("ShowHintText", function(arguments)
  window.Open("Hint", arguments[0])
end)

-- What takes longer to load shows how far it is.
this:RegisterGameEvent("LoadingDetailStart", function() window.Open "Loading" end)

-- While the game waits for a server, a scene or a purchase, nothing can be pressed. The fade has a cover of its own.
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
