-- Shows a line for a moment. A new one replaces the last. Opened by Messages.lua.

local window = require "Common/window"

local paper = this.Owner:Child("Paper")
local label = paper:Child("Text"):Get(CS.Label)

local marginX, marginY = 44, 15
local top = 531
local closing

-- Returns the y of the paper's middle. If it would cover half of a window's title, it covers all of it.
local function middleFor(height)
  local below = CS.UIWindowManager.Instance:WindowStackOnTop()
  local title = below and below.Owner:Child "Card/Title"
  local line = title and this.Owner.Transform:ToLocal(title.Transform.Position).Y
  return line and top - height < line + 24 and math.min(line, top - height / 2) or top - height / 2
end

function Show(words)
  this:StopRoutine(closing)
  label.text = words
  local sheet = paper:Get(CS.SpriteWidget)
  sheet.width = math.ceil(label.printedSize.X) + 2 * marginX
  sheet.height = math.ceil(label.printedSize.Y) + 2 * marginY
  paper:Get(CS.TweenPosition).to = CS.Vector3(0, middleFor(sheet.height), 0)
  window.Turn(paper)
  closing = this:DelayInvokeInSeconds(1.5 + #words / 15, function() window.Close("Hint") end)
end
