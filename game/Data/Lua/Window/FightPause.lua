-- The pause of a fight: explains how to play, and lets the player go on or leave.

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
  window.Ask(text "Ask_LeaveFight", function() reply "leave" end)
end

function SetupWindow()
  window.Press(card:Child("GoOn"), goOn)
  window.Press(card:Child("Leave"), leave)
  window.OnKey(card:Child("GoOn"), CS.Key.Enter, goOn)
  window.OnKey(this.Owner:Child("Shade"), CS.Key.Escape, goOn)
end

-- "help" is the key of the text that explains how to play. callback is called with "go on" or "leave".
function Show(help, callback)
  answered = callback
  -- Otherwise the key Back goes to the button that was pressed last, which pauses.
  CS.EventCamera.selectedObject = card:Child("GoOn")
  window.Write(card:Child("Help"), text(help))
end
