-- While the fight stands still: how it goes, and the ways on and out.

local text = require "Common/text"
local window = require "Common/window"

local card = this.Owner:Child("Card")
local answered

local function reply(word)
  window.Close("FightPause")
  answered(word)
end

local function goOn()
  reply "go on"
end

local function leave()
  this:BroadcastGameEvent("ShowMessageYesNo", text "Ask_LeaveFight", function(answer)
    if answer == "YES" then
      reply "leave"
    end
  end)
end

function SetupWindow()
  window.Press(card:Child("GoOn"), goOn)
  window.Press(card:Child("Leave"), leave)
  window.OnKey(card:Child("GoOn"), CS.Key.Enter, goOn)
  window.OnKey(this.Owner:Child("Shade"), CS.Key.Escape, goOn)
end

-- "help" is the key of the text that says how it goes. answered("go on" or "leave").
function Show(help, callback)
  answered = callback
  window.Write(card:Child("Help"), text(help))
end
