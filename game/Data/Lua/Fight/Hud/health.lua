-- A health bar. It changes at once, and the lost part follows a moment later.
local motion = require "Common/motion"

local health = {}

-- The smallest width at which both ends of the fill keep their shape.
local minWidth = 24

local function width(bar, share)
  local frame, fill = bar:Child("Frame"), bar:Child("Fill")
  local whole = frame.Transform.LocalPosition.X + frame:Get(CS.SpriteWidget).width - 10 - fill.Transform.LocalPosition.X
  return math.max(math.floor(whole * share), minWidth)
end

local function show(bar, hp, full, seconds, after)
  local now = hp > 0 and width(bar, math.min(hp / full, 1)) or 0
  bar:Child("Fill").Active = hp > 0
  bar:Child("Fill"):Get(CS.SpriteWidget).width = now
  motion.Widen(bar:Child("Lost"), now, seconds, { after = after })
end

function health.Show(bar, hp, full)
  show(bar, hp, full, 0)
end

function health.Change(bar, hp, full)
  show(bar, hp, full, 0.4, 0.3)
end

return health
