-- The buttons below a web page. The scene holds the page and hears of them by events.

local window = require "Common/window"
local text = require "Common/text"

local state = this.Owner:Child("State")

-- A page that comes covers these words; one that doesn't leaves them to be read.
local longest = 6

function SetupWindow()
  for button, event in pairs { Back = "BrowserGoBack", Forward = "BrowserGoForward", Again = "BrowserRefresh" } do
    window.Press(this.Owner:Child("Bar/" .. button), function() this:BroadcastGameEvent(event) end)
  end
  window.PressOrBack(this.Owner:Child("Bar/Close"), function() this:BroadcastGameEvent "CloseBrowser" end)
end

function InitWindow()
  window.Write(state, text "Page_Loading")
  this:DelayInvokeInSeconds(longest, function() window.Write(state, text "Page_NotFound") end)
end
