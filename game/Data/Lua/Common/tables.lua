-- The game's tables, each read when it is first asked for. A row is found by its "id":
--
--   local tables = require "Common/tables"
--   print(tables.ItemInfo[101].icon)
local pb = require "pb"

local function read(name)
  local bytes = CS.ResourceManager.Instance:GetBytes("Data/Xlsx/" .. name) or error("there is no table " .. name, 3)
  local rows, place = {}, 1
  while place <= #bytes do
    local row
    row, place = string.unpack("<s4", bytes, place)
    row = pb.decode(name, row)
    rows[row.id] = row
  end
  return rows
end

return setmetatable({}, {
  __index = function(tables, name)
    tables[name] = read(name)
    return tables[name]
  end,
})
