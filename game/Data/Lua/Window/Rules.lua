-- Shows the house rules, which can be as long as a contract.

local window = require "Common/window"

local card = this.Owner:Child("Card")
local view = card:Child("View")

function SetupWindow()
  window.Closes(this.Owner)
end

function Show(rules)
  window.Write(view:Child("Text"), rules)
  -- The card is as high as its text, if there is room.
  local height = math.min(800, math.ceil(view:Child("Text"):Get(CS.Label).printedSize.Y) + 40)
  card:Get(CS.SpriteWidget).height = height + 160
  view:Get(CS.Panel).clipSize = CS.Vector2(1000, height)
  view:Get(CS.ScrollView):ResetPosition()
end
