-- A line that shows for a moment. A new one takes the place of the last. Opened by Messages.lua.

local window = require "Common/window"

local paper = this.Owner:Child("Paper")
local label = paper:Child("Text"):Get(CS.Label)

local margin = 44
local leave

function Show(words)
  this:StopRoutine(leave)
  label.text = words
  paper:Get(CS.SpriteWidget).width = math.ceil(label.printedSize.X) + 2 * margin
  for _, tween in pairs { paper:Get(CS.TweenPosition), paper:Get(CS.TweenAlpha) } do
    tween:ResetToBeginning()
    tween:PlayForward()
  end
  leave = this:DelayInvokeInSeconds(1.5 + #words / 30, function() window.close("Hint") end)
end
