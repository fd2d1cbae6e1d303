-- What the game server knows of the player, in the data table. A list ("zvk/mail") is the summary of its items ("zvk/mail/3").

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
  local place = summary and find(summary, key, id)
  if place then
    table.remove(summary, place)
  end
  return summary
end

-- For things that the player has many of: each under its own name, then the list once.
local function keeper(collection, key)
  return function(records)
    local summary = this:GetData(collection)
    for _, record in ipairs(records or {}) do
      this:SetData(collection .. "/" .. record[key], record)
      summary = DBUpdateImpl(summary, key, record)
    end
    this:SetData(collection, summary)
  end
end

UpdateActors = keeper("zvk/actor", "uid")
UpdateEquips = keeper("zvk/equip", "uid")
UpdateItems = keeper("zvk/item", "id")

-- What came as a whole: each resource and each thing lies under a name of its own as well, where "ResourceChangeListener" looks.
function Start()
  this:Bind("zvk/baseresource", function(reply)
    for _, resource in ipairs(reply and reply.result or {}) do
      this:SetData(CS.ResourceChangeListener.PathOf(resource.type, resource.id or 0), resource.count)
    end
  end, true)
  this:Bind("zvk/item", function(things)
    for _, thing in ipairs(things or {}) do
      local path = "zvk/item/" .. thing.id
      if this:GetData(path) ~= thing then
        this:SetData(path, thing)
      end
    end
  end, true)
end
