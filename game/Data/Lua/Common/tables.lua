-- The game's tables, each read when it is first asked for. A row is found by its "id", or by what the table has in its place:
--
--   local tables = require "Common/tables"
--   print(tables.ItemInfo[101].icon)
local pb = require "pb"

local keys = { DungeonReward = "dungeonId" }

local function read(name)
  local bytes = CS.ResourceManager.Instance:GetBytes("Data/Xlsx/" .. name) or error("there is no table " .. name, 3)
  local rows, place = {}, 1
  while place <= #bytes do
    local row
    row, place = string.unpack("<s4", bytes, place)
    row = pb.decode(name, row)
    rows[row[keys[name] or "id"]] = row
  end
  return rows
end

return setmetatable({}, {
  __index = function(tables, name)
    tables[name] = read(name)
    return tables[name]
  end,
})
