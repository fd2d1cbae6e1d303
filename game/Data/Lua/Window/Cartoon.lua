-- Starts the cartoon and goes to the town after it. The clips bring their own buttons; this one holds everything still.

local window = require "Common/window"
local cartoon = require "Town/cartoon"

local pause = this.Owner:Child("Corner/Pause")
local sign = this.Owner:Child("Paused")

local function Show(stands)
  sign.Active = stands
  pause:Child("Icon"):Get(CS.SpriteWidget).spriteName = stands and "icons/play" or "icons/pause"
end

function SetupWindow()
  window.press(pause, function()
    CS.CartoonManager.Instance:SetCartoonPauseState()
  end)
end

function InitWindow()
  Show(false)
  if not CS.CartoonManager.Instance:PlayCartoon(cartoon.FirstEvening, cartoon.Leave, false, true) then
    cartoon.Leave()
  end
end

-- A skipped clip lets the time go on, too.
function UpdateWindow()
  local stands = CS.Clock.TimeScale == 0
  if stands ~= sign.Active then
    Show(stands)
  end
end
