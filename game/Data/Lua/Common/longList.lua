-- Shows thousands of records with a few rows: a row that is scrolled far out of view comes back on the other side with another record.

-- Up to this many records, each has a row of its own.
local mostRows = 100

-- The lines of rows above the view, and as many below it. With the arrow keys, players go on to them.
local linesBeyond = 4

-- Returns how many rows a list needs for any number of records; nothing if each record needs its own.
local function countRows(view, grid)
  if view and grid and view.movement == CS.ScrollMovement.Vertical and grid.arrangement == CS.Arrangement.Horizontal and grid.maxPerLine > 0 then
    return grid.maxPerLine * (math.ceil(view.panel.clipSize.Y / grid.cellHeight) + 2 * linesBeyond)
  end
end

local function hideFrom(number, list)
  for i = number, #list.Children do
    list.Children[i - 1].Active = false
  end
end

-- Fills a list, which may be in a scroll view. put(number, record) has to fill the row with that number, and to return it. Rows that
-- aren't needed are hidden.
return function(list, view, records, put)
  local grid = list:Get(CS.Grid)
  local rows = countRows(view, grid)
  if not rows or #records <= math.max(mostRows, rows + 2) then
    if rows and not grid.Enabled then
      grid.Enabled, view.panel.onClipMove = true, nil
    end
    for i, record in ipairs(records) do
      put(i, record)
    end
    -- The grid leaves room for every row that isn't hidden.
    hideFrom(#records + 1, list)
    list:Get(CS.ChildLayout):Reposition()
    return
  end

  local shown = {}
  local function show(number, i)
    if shown[number] ~= i then
      shown[number] = i
      put(number, records[i]).Transform.LocalPosition = grid:PositionOf(i - 1, #records)
    end
  end
  local function follow()
    local above = grid:PositionOf(0, #records).Y - list.Transform:ToLocal(view.panel.worldCenter).Y
    local middle = math.floor(above / grid.cellHeight) * grid.maxPerLine
    local first = math.max(2, math.min(middle - rows // 2, #records - rows))
    for i = first, first + rows - 1 do
      show(3 + i % rows, i)
    end
  end
  -- The grid would put the rows at its beginning.
  grid.Enabled = false
  -- The first and the last record keep their rows: by these the scroll view measures the list.
  show(1, 1)
  show(2, #records)
  hideFrom(rows + 3, list)
  view:InvalidateBounds()
  follow()
  view.panel.onClipMove = follow
end
