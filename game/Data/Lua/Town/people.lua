-- The lamplighters by their numbers.
local text = require "Common/text"

local people = {}
local keys = { [1001] = "mira", [1002] = "tobo", [1003] = "ilse", [1004] = "wren" }

function people.Name(id)
  return text("lamplighters_" .. keys[id] .. "_name")
end

-- In the atlas Faces.
function people.Face(id)
  return keys[id]
end

-- The same for anybody in town, by who they are for the server. Whoever isn't from here is a keeper, too.
function people.Portrait(id)
  return CS.ResourceManager.Instance:GetUIAtlas("Faces"):GetSprite(id) and id or "keeper"
end

return people
