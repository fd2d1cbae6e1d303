-- Moves, turns and fades widgets in game time, so that they follow a pause and a faster pace:
--
--   motion.Move(card, 0, 44, 0.12)                              to this position in its parent, within 0.12 seconds
--   motion.Fade(card, 0, 0.2, { after = 0.1, done = close })    begins after 0.1 seconds, and calls close() at the end
--
-- With 0 seconds the change is immediate. A new movement may begin before the last one has ended: it continues from the present state,
-- and the old "done" is never called. If its window closes meanwhile, it goes on, and calls "done", when the window opens again.
local motion = {}

-- Starts fast and slows down until the end.
local slowing = CS.AnimationCurve { CS.KeyFrame(0, 0, 0, 2.2), CS.KeyFrame(1, 1, 0, 0) }

local function go(place, kind, to, seconds, options)
  local tween = place:GetOrAdd(kind)
  tween.onFinished:Clear()
  if seconds == 0 then
    tween.value, tween.Enabled = to, false
    return
  end
  if options and options.done then
    tween.onFinished:Add(options.done, true)
  end
  tween.ignoreTimeScale = options and options.always or false
  tween.curve = slowing
  tween.from, tween.to = tween.value, to
  tween.duration, tween.delay = seconds, options and options.after or 0
  tween:PlayForward()
  tween:ResetToBeginning()
end

function motion.Move(place, x, y, seconds, options)
  go(place, CS.TweenPosition, CS.Vector3(x, y, 0), seconds, options)
end

-- Turns it to an angle in degrees, counted counterclockwise, by the shorter way.
function motion.Turn(place, angle, seconds, options)
  local current = place.Transform.LocalEuler.Z
  go(place, CS.TweenRotation, CS.Vector3(0, 0, current + (angle - current + 180) % 360 - 180), seconds, options)
end

function motion.Grow(place, size, seconds, options)
  go(place, CS.TweenScale, CS.Vector3(size, size, 1), seconds, options)
end

function motion.Fade(place, alpha, seconds, options)
  go(place, CS.TweenAlpha, alpha, seconds, options)
end

function motion.Widen(place, width, seconds, options)
  go(place, CS.TweenWidth, width, seconds, options)
end

return motion
