-- The buttons below a web page. The scene shows the page and listens to the events of the buttons.

local window = require "Common/window"
local text = require "Common/text"

local state = this.Owner:Child("State")

-- Seconds until the text says that the page can't be found. A page that loads covers the text.
local timeout = 6

function SetupWindow()
  for button, event in pairs { Back = "BrowserGoBack", Forward = "BrowserGoForward", Again = "BrowserRefresh" } do
    window.Press(this.Owner:Child("Bar/" .. button), function() this:BroadcastGameEvent(event) end)
  end
  window.PressOrBack(this.Owner:Child("Bar/Close"), function() this:BroadcastGameEvent "CloseBrowser" end)
end

function InitWindow()
  window.Write(state, text "Page_Loading")
  this:DelayInvokeInSeconds(timeout, function() window.Write(state, text "Page_NotFound") end)
end
