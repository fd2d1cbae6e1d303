-- Runs once in every new state, on top of the two things that only the host can do:
-- find(path) gives a class, true for a group of classes, or nil; load(name) is a searcher for `require`.
local find, load = ...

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

-- Scripts come from the game's content alone, never from folders of this machine.
package.searchers = { package.searchers[1], load }

-- Host callbacks are plain functions here; this keeps their written-out call working.
debug.setmetatable(print, { __index = { Invoke = function(callback, ...) return callback(...) end } })

local traceback = debug.traceback

-- Raises what a host function left behind when it failed.
local function raise(box) error(box[1], 0) end

local function describe(message)
  local above = debug.getinfo(3, "f")
  return traceback(tostring(message), above and above.func == raise and 4 or 2)
end

return describe,
  function(table, key) return table[key] end,
  function(table, key, value) table[key] = value end,
  { __close = raise },
  setmetatable({}, { __newindex = function() error("the message has no such list yet: assign a new one", 2) end })
