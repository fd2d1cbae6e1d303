-- The game's tables. Each is read when a script first uses it. A row is found by its key, which the schema marks. If the key
-- has several fields, use one after the other. If there is none, use the row's number:
--
--   local tables = require "Common/tables"
--   print(tables.ItemInfo[101].icon, tables.UniqueWeaponSkill[7][2])
local pb = require "pb"

local function put(rows, row, keys)
  local last = #keys - 1
  for i = 0, last - 1 do
    local key = row[keys[i]]
    rows[key] = rows[key] or {}
    rows = rows[key]
  end
  rows[last < 0 and #rows + 1 or row[keys[last]]] = row
end

local function read(name)
  local bytes = CS.ResourceManager.Instance:GetBytes("Data/Xlsx/" .. name) or error("there is no table " .. name, 3)
  local keys = CS.ProtoHelper.KeysOf(name)
  local rows, place = {}, 1
  while place <= #bytes do
    local row
    row, place = string.unpack("<s4", bytes, place)
    put(rows, pb.decode(name, row), keys)
  end
  return rows
end

return setmetatable({}, {
  __index = function(tables, name)
    tables[name] = read(name)
    return tables[name]
  end,
})
