-- Runs the routines of a fight, so that scripts can be written in the order in which things happen. Each step of the
-- fight continues all routines that were started here.
local steps = { now = 0, delta = 0 } -- seconds of the fight

-- The longest wait for an actor. After that the fight goes on without it.
steps.longest = 8

local running = {}

-- Calls a function. An error is logged, and the fight goes on.
function steps.Try(f, ...)
  local isWhole, result = xpcall(f, debug.traceback, ...)
  if isWhole then
    return result
  end
  CS.GameDebug.LogWarning("GamePlay", result)
end

function steps.Begin()
  steps.now, running = 0, {}
end

-- Starts a routine: runs f until it first waits. The next steps continue it.
function steps.Start(f, ...)
  local words = table.pack(...)
  local thread = coroutine.create(function() steps.Try(f, table.unpack(words, 1, words.n)) end)
  table.insert(running, thread)
  coroutine.resume(thread)
end

function steps.Go(passed)
  steps.now, steps.delta = steps.now + passed, passed
  for i = #running, 1, -1 do
    if coroutine.status(running[i]) == "dead" then
      table.remove(running, i)
    end
  end
  for _, thread in ipairs { table.unpack(running) } do
    coroutine.resume(thread)
  end
end

-- Waits until the condition is true. Returns false if that took too long.
function steps.Wait(condition, till)
  till = till or steps.now + steps.longest
  while not condition() do
    if steps.now > till then
      return false
    end
    coroutine.yield()
  end
  return true
end

function steps.Pause(seconds)
  local till = steps.now + seconds
  while steps.now < till do
    coroutine.yield()
  end
end

-- Calls f after some seconds, without waiting for it.
function steps.Later(seconds, f)
  steps.Start(function()
    steps.Pause(seconds)
    f()
  end)
end

return steps
