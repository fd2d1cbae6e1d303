-- Lets things of the interface move in the game's own time, so that a pause and a faster pace count for them, too:
--
--   motion.move(card, 0, 44, 0.12)                              from where it stands to a place beside its parent's other children
--   motion.fade(card, 0, 0.2, { after = 0.1, done = close })    later, and then something else
--
-- Without time it is there at once. Whatever moves may be sent elsewhere at any time: it goes on from there, and what was to follow is forgotten.
local motion = {}

-- Fast at first, then ever slower.
local slowing = CS.AnimationCurve { CS.KeyFrame(0, 0, 0, 2.2), CS.KeyFrame(1, 1, 0, 0) }

local function go(place, kind, to, seconds, more)
  local tween = place:GetOrAdd(kind)
  tween.onFinished:Clear()
  if seconds == 0 then
    tween.value, tween.Enabled = to, false
    return
  end
  if more and more.done then
    tween.onFinished:Add(more.done, true)
  end
  tween.ignoreTimeScale = more and more.always or false
  tween.curve = slowing
  tween.from, tween.to = tween.value, to
  tween.duration, tween.delay = seconds, more and more.after or 0
  tween:PlayForward()
  tween:ResetToBeginning()
end

function motion.Move(place, x, y, seconds, more)
  go(place, CS.TweenPosition, CS.Vector3(x, y, 0), seconds, more)
end

-- To an angle in degrees, against the clock, by the shorter way.
function motion.Turn(place, angle, seconds, more)
  local now = place.Transform.LocalEuler.Z
  go(place, CS.TweenRotation, CS.Vector3(0, 0, now + (angle - now + 180) % 360 - 180), seconds, more)
end

function motion.Grow(place, size, seconds, more)
  go(place, CS.TweenScale, CS.Vector3(size, size, 1), seconds, more)
end

function motion.Fade(place, alpha, seconds, more)
  go(place, CS.TweenAlpha, alpha, seconds, more)
end

function motion.Widen(place, width, seconds, more)
  go(place, CS.TweenWidth, width, seconds, more)
end

return motion
