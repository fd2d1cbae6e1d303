-- Where the lamplighters can go. Nothing has come up from the water yet.

local window = require "Common/window"
local text = require "Common/text"
local cartoon = require "Town/cartoon"

local card = this.Owner:Child("Card")

function SetupWindow()
  window.closes(this.Owner)
  window.press(card:Child("Quay/Go"), function()
    this:BroadcastGameEvent("ShowMessageOK", text "Map_NotYet")
  end)
  window.press(card:Child("Breakwater/View/Cartoon"), cartoon.Show)
end

function InitWindow()
  window.write(card:Child("Breakwater/Locked"), text("Map_Locked", text "Map_Quay"))
end
