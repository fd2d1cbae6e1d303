-- The names and faces of the lamplighters, by their ids.
local known = require("Fight/numbers").people
local text = require "Common/text"

local people = {}

function people.Name(id)
  return text("lamplighters_" .. known[id].name .. "_name")
end

-- Returns the name of the face in the atlas Faces.
function people.Face(id)
  return known[id] and known[id].name
end

-- The same for anybody in the chat, by their id on the server. All players have the face of the keeper.
function people.Portrait(id)
  return CS.ResourceManager.Instance:GetUIAtlas("Faces"):GetSprite(id) and id or "keeper"
end

return people
