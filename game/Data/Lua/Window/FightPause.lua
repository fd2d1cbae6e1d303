-- While the fight stands still: how it goes, and the ways on and out.

local text = require "Common/text"
local window = require "Common/window"

local card = this.Owner:Child("Card")
local answered

local function Answer(word)
  window.close("FightPause")
  answered(word)
end

local function GoOn()
  Answer "go on"
end

local function Leave()
  this:BroadcastGameEvent("ShowMessageYesNo", text "Ask_LeaveFight", function(answer)
    if answer == "YES" then
      Answer "leave"
    end
  end)
end

function SetupWindow()
  window.press(card:Child("GoOn"), GoOn)
  window.press(card:Child("Leave"), Leave)
  window.onKey(card:Child("GoOn"), CS.Key.Enter, GoOn)
  window.onKey(this.Owner:Child("Shade"), CS.Key.Escape, GoOn)
end

-- "help" is the key of the text that says how it goes. answered("go on" or "leave").
function Show(help, callback)
  answered = callback
  window.write(card:Child("Help"), text(help))
end
