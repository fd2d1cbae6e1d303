-- Runs once in every new state. The host passes three functions: find(path) returns a class, true for a group of classes, or nil;
-- load(name) is a searcher for `require`; run(coroutine) tells the host which coroutine runs from now on.
local find, load, run = ...

local function group(path)
  return setmetatable({}, {
    __index = function(self, name)
      local found = find(path .. name)
      if found == true then
        found = group(path .. name .. ".")
      end
      rawset(self, name, found)
      return found
    end,
  })
end

CS = group("")

-- Scripts are downloaded. So they are loaded from the game's content only, never from folders of this machine, and they can't reach
-- files or other programs, nor end this one.
package.searchers = { package.searchers[1], load }
package.loadlib, package.searchpath, package.path, package.cpath = nil, nil, "", ""
for name in pairs(io) do
  if name ~= "write" and name ~= "stdout" and name ~= "stderr" then io[name] = nil end
end
for _, name in ipairs { "execute", "exit", "remove", "rename", "tmpname", "setlocale", "getenv" } do
  os[name] = nil
end
dofile, loadfile = nil, nil

-- Lua doesn't verify bytecode, and damaged bytecode can crash the process: `load` takes only what string.dump has made here.
local compiled, dump, compile = {}, string.dump, _G.load

function string.dump(...)
  local code = dump(...)
  compiled[code] = true
  return code
end

function _G.load(chunk, name, mode, ...)
  return compile(chunk, name, chunk ~= nil and compiled[chunk] and mode or "t", ...)
end

-- The host stops endless loops. For that it must know which coroutine is running.
local create, resume, running = coroutine.create, coroutine.resume, coroutine.running
local current

local function setRunning(thread)
  run(thread)
  -- The host interrupts this coroutine from another thread, so Lua must not free it before the host knows the next one.
  current = thread
end

local function afterResume(...)
  setRunning((running()))
  return ...
end

local function unwrap(thread, succeeded, ...)
  if succeeded then return ... end
  -- It is still running if it has called itself.
  if coroutine.status(thread) == "dead" then coroutine.close(thread) end
  error((...), 0)
end

function coroutine.resume(thread, ...)
  if type(thread) ~= "thread" then return resume(thread) end
  setRunning(thread)
  return afterResume(resume(thread, ...))
end

function coroutine.wrap(f)
  local thread = create(f)
  return function(...) return unwrap(thread, coroutine.resume(thread, ...)) end
end

-- C# delegates are plain functions in scripts. This makes the call callback:Invoke(...) work as well.
debug.setmetatable(print, { __index = { Invoke = function(callback, ...) return callback(...) end } })

-- The rest of `debug` is removed: it gives access to upvalues and stack frames, and so to what is closed above.
local traceback, getinfo, sethook = debug.traceback, debug.getinfo, debug.sethook
for name in pairs(debug) do
  if name ~= "traceback" then debug[name] = nil end
end

-- Raises the error of a host function that has failed. The function leaves the error in a table (the box), which has this as its __close.
local function raise(box) error(box[1], 0) end

-- The message handler of all calls from the host: adds the stack to an error, without the frames of `raise`.
local function describe(message)
  local caller = getinfo(3, "f")
  return traceback(tostring(message), caller and caller.func == raise and 4 or 2)
end

-- Makes the running script fail before its next instruction. With `forGood` it fails again before each further one, so that it can't
-- catch the error and go on.
local function stop(forGood)
  sethook(function()
    if not forGood then sethook() end
    -- The error may come in the middle of coroutine.resume, when the host has been told of another coroutine.
    setRunning((running()))
    error("this has held the game for seconds. Is it an endless loop? Code that waits must yield, so that the game goes on", 2)
  end, "", 1)
end

-- Makes the metatable for the messages of one type. Missing fields read as their defaults, and a field that is stored as "skillId" is
-- also found by its name in the schema, "skill_id".
local function message(defaults, names)
  if next(names) == nil then return { __index = defaults } end
  return {
    __index = function(fields, key)
      local name = names[key]
      if name then
        local value = rawget(fields, name)
        if value ~= nil then return value end
      end
      return defaults[name or key]
    end,
    __newindex = function(fields, key, value) rawset(fields, names[key] or key, value) end,
  }
end

-- The host takes these in this order.
return message, describe,
  function(table, key) return table[key] end,
  function(table, key, value) table[key] = value end,
  { __close = raise },
  setmetatable({}, { __newindex = function() error("this list is empty because the message has none: assign a new one to the field", 2) end }),
  stop
