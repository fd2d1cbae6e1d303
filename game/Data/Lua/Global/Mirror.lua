-- Keeps in the data table what the game server knows of the player. A list such as "zvk/mail" contains the same records
-- that also have paths of their own, such as "zvk/mail/3".

local function find(summary, key, id)
  for i, record in ipairs(summary) do
    if tostring(record[key]) == id then
      return i
    end
  end
end

function DBUpdateImpl(summary, key, record)
  summary = summary or {}
  summary[find(summary, key, tostring(record[key])) or #summary + 1] = record
  return summary
end

function DBRemoveImpl(summary, key, id)
  local index = summary and find(summary, key, id)
  if index then
    table.remove(summary, index)
  end
  return summary
end

-- Returns a function for records of one kind: it stores each at its own path, and then the whole list once.
local function storeIn(collection, key)
  return function(records)
    local summary = this:GetData(collection)
    for _, record in ipairs(records or {}) do
      -- Servers may send an empty record in place of one that the player doesn't have.
      if record[key] ~= 0 then
        this:SetData(collection .. "/" .. record[key], record)
        summary = DBUpdateImpl(summary, key, record)
      end
    end
    this:SetData(collection, summary)
  end
end

UpdateActors = storeIn("zvk/actor", "uid")
UpdateEquips = storeIn("zvk/equip", "uid")
UpdateItems = storeIn("zvk/item", "id")

-- Also gives each resource and item of a complete reply its own path, where ResourceChangeListener looks for it.
function Start()
  this:Bind("zvk/baseresource", function(reply)
    for _, resource in ipairs(reply and reply.result or {}) do
      this:SetData(CS.ResourceChangeListener.PathOf(resource.type, resource.id or 0), resource.count)
    end
  end, true)
  local held = {}
  this:Bind("zvk/item", function(things)
    local gone = held
    held = {}
    for _, thing in ipairs(things or {}) do
      local path = "zvk/item/" .. thing.id
      held[path], gone[path] = true, nil
      if this:GetData(path) ~= thing then
        this:SetData(path, thing)
      end
    end
    for path in pairs(gone) do
      this:SetData(path, nil)
    end
  end, true)
end
