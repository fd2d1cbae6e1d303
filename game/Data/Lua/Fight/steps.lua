-- Lets a fight be written down in the order in which it happens. Each step of the fight goes on with everything that has been started here.
local steps = { now = 0, delta = 0 } -- seconds of the fight

-- Whatever somebody does: after so long the fight goes on without it.
steps.longest = 8

local running = {}

-- A mistake spoils only the moment in which it happens.
function steps.Try(moment, ...)
  local isWhole, result = xpcall(moment, debug.traceback, ...)
  if isWhole then
    return result
  end
  CS.GameDebug.LogWarning("GamePlay", result)
end

function steps.Begin()
  steps.now, running = 0, {}
end

-- Runs f until it waits, and goes on with the next steps.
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

-- Waits until it is so, but not for ever: false when it took too long.
function steps.Wait(isSo, till)
  till = till or steps.now + steps.longest
  while not isSo() do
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

-- The same beside everything else: f comes after so long.
function steps.Later(seconds, f)
  steps.Start(function()
    steps.Pause(seconds)
    f()
  end)
end

return steps
