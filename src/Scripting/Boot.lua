-- Runs once in every new state, on top of the three things that only the host can do:
-- find(path) gives a class, true for a group of classes, or nil; load(name) is a searcher for `require`;
-- run(coroutine) tells who runs from now on, and gives who did.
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

-- Scripts come from the game's content alone, never from folders of this machine, and nothing here reaches its files or
-- programs, or ends this one: content is downloaded.
package.searchers = { package.searchers[1], load }
package.loadlib, package.searchpath, package.path, package.cpath = nil, nil, "", ""
for name in pairs(io) do
  if name ~= "write" and name ~= "stdout" and name ~= "stderr" then io[name] = nil end
end
for _, name in ipairs { "execute", "exit", "remove", "rename", "tmpname", "setlocale", "getenv" } do
  os[name] = nil
end
dofile, loadfile = nil, nil

-- Lua doesn't check compiled code, and damaged code breaks the process: only what was compiled here runs again.
local compiled, dump, compile = {}, string.dump, _G.load

function string.dump(...)
  local code = dump(...)
  compiled[code] = true
  return code
end

function _G.load(chunk, name, mode, ...)
  return compile(chunk, name, chunk ~= nil and compiled[chunk] and mode or "t", ...)
end

-- The host ends a loop that has no end, if it knows where that runs.
local create, resume = coroutine.create, coroutine.resume

local function back(outer, ...)
  run(outer)
  return ...
end

local function unwrap(thread, isWhole, ...)
  if isWhole then return ... end
  coroutine.close(thread)
  error((...), 0)
end

function coroutine.resume(thread, ...)
  if type(thread) ~= "thread" then return resume(thread) end
  return back(run(thread), resume(thread, ...))
end

function coroutine.wrap(f)
  local thread = create(f)
  return function(...) return unwrap(thread, coroutine.resume(thread, ...)) end
end

-- Host callbacks are plain functions here; this keeps their written-out call working.
debug.setmetatable(print, { __index = { Invoke = function(callback, ...) return callback(...) end } })

-- All else of it opens what is closed above: a function's own values, and whoever runs on the stack.
local traceback, getinfo, sethook = debug.traceback, debug.getinfo, debug.sethook
for name in pairs(debug) do
  if name ~= "traceback" then debug[name] = nil end
end

-- Raises what a host function left behind when it failed.
local function raise(box) error(box[1], 0) end

local function describe(message)
  local above = getinfo(3, "f")
  return traceback(tostring(message), above and above.func == raise and 4 or 2)
end

-- What runs now fails before its next instruction.
local function stop()
  sethook(function()
    sethook()
    error("this has held the game for seconds: a loop without an end? What waits must let the game go on meanwhile", 2)
  end, "", 1)
end

-- The metatable of one type's messages. Fields that are not there read as their defaults, and the schema's own spelling of a
-- name ("skill_id") finds what is stored as "skillId".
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

return message, describe,
  function(table, key) return table[key] end,
  function(table, key, value) table[key] = value end,
  { __close = raise },
  setmetatable({}, { __newindex = function() error("the message has no such list yet: assign a new one", 2) end }),
  stop
