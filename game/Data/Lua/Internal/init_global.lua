-- The first script of every start. It returns a function that gives the host what only the scripts' side can do.

local json = require "quibbet"
local pb = require "pb"

-- What scripts print goes the way of all other lines of the game.
function print(...)
  local words = table.pack(...)
  for i = 1, words.n do
    words[i] = tostring(words[i])
  end
  CS.Log.Info(table.concat(words, "\t"))
end

-- What everything else is made of stays loaded: a window that comes later shares the pictures of those that are there.
CS.ResourceManager.Instance:AddPersistentResource "/dependencies/"

-- Compiled scripts by path. Each run makes a function of its own from them, so that no two share their globals.
local compiled = {}

local function compile(manager, path)
  local text = manager:LuaLoader(path) or error("no script '" .. path .. "'", 0)
  return string.dump(assert(load(text, "=" .. path, "t")))
end

-- A sandbox reads the common globals and keeps its own.
local sandbox = { __index = _G }

return function(types, manager)
  Hashtable, TextMap = types[0], types[1]

  function manager.DoChunk(path, environment, reload)
    if reload or not compiled[path] then
      compiled[path] = compile(manager, path)
    end
    return { load(compiled[path], "=" .. path, "b", environment or _G)() }
  end

  function manager.CollectGarbage()
    collectgarbage()
  end

  function manager.CreateSandbox()
    return setmetatable({}, sandbox)
  end

  -- Whoever still holds the sandbox keeps nothing alive with it. "this" stays, so that late callbacks can ask it IsNull().
  function manager.DestroySandbox(used)
    for name in pairs(used) do
      if name ~= "this" then
        used[name] = nil
      end
    end
  end

  function manager.JsonDecode(text)
    local value = json.decode(text)
    return type(value) == "table" and value or nil
  end

  manager.JsonEncode = json.encode
  manager.ProtobufEncode = pb.encode
  manager.ProtobufDecode = pb.decode
end
