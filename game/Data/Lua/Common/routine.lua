-- Lets a script's function wait without stopping the game:
--
--   local routine = require "Common/routine"
--   routine.Start(this, function(wait)
--     print "The lamp goes on."
--     wait(1)
--     print "A second later."
--   end)
--
-- wait() waits for the next frame. The routine ends when the object of its component is hidden or destroyed, and so when its window
-- closes.
local routine = {}

function routine.Start(component, steps)
  local runner = component.Owner:GetOrAdd(CS.RoutineRunner)
  local thread = coroutine.create(steps)

  local function continue()
    local running, wait = coroutine.resume(thread, coroutine.yield)
    if not running then
      error(debug.traceback(thread, wait), 0)
    elseif coroutine.status(thread) == "suspended" then
      runner:YieldAndCallback(type(wait) == "number" and CS.Seconds(wait) or wait, continue)
    end
  end

  continue()
end

return routine
