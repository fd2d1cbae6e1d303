-- The first script that runs. It returns a function that gives the host the functions that only a script can provide.

local json = require "quibbet"
local pb = require "pb"

-- Scripts print to the game's log.
function print(...)
  local words = table.pack(...)
  for i = 1, words.n do
    words[i] = tostring(words[i])
  end
  CS.Log.Info(table.concat(words, "\t"))
end

-- Keeps the shared pictures and fonts loaded, so that a new window uses the same ones as those that are open.
CS.ResourceManager.Instance:AddPersistentResource "/dependencies/"

-- Compiled scripts by path. Each run creates a new function from them, so that no two runs share their globals.
local compiled = {}

local function compile(manager, path)
  local text = manager:LuaLoader(path) or error("no script '" .. path .. "'", 0)
  return string.dump(assert(load(text, "=" .. path, "t")))
end

-- A sandbox can read the common globals, but writes only its own.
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

  -- Empties the sandbox, so that somebody who still refers to it keeps nothing else alive. "this" stays,
  -- because late callbacks ask it IsNull().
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
