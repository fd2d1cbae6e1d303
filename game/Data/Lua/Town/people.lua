-- The names and faces of the lamplighters, by their ids.
local text = require "Common/text"

local people = {}
local keys = { [1001] = "mira", [1002] = "tobo", [1003] = "ilse", [1004] = "wren" }

function people.Name(id)
  return text("lamplighters_" .. keys[id] .. "_name")
end

-- Returns the name of the face in the atlas Faces.
function people.Face(id)
  return keys[id]
end

-- The same for anybody in the chat, by their id on the server. All players have the face of the keeper.
function people.Portrait(id)
  return CS.ResourceManager.Instance:GetUIAtlas("Faces"):GetSprite(id) and id or "keeper"
end

return people
