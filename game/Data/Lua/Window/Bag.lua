-- Shows the player's items, and details of one of them.

local window = require "Common/window"
local text = require "Common/text"
local goods = require "Town/goods"
local stages = require "Town/stages"
local tables = require "Common/tables"

local card = this.Owner:Child("Card")
local thing = card:Child("Thing")
local open

local function showThing()
  window.Draw(thing:Child("Picture"), goods.Icon { type = goods.Thing, id = open }, 200)
  window.Write(thing:Child("Name"), text("items_" .. open .. "_name"))
  window.Write(thing:Child("About"), text("items_" .. open .. "_about"))
  local isForFights, isReady = #tables.ItemInfo[open].param > 0, stages.Ready()[open] or false
  thing:Child("Use").Active, thing:Child("Ready").Active = isForFights and not isReady, isReady
end

-- Prepares the item for the next fight. It stays in the bag until that has ended.
local function use()
  stages.MakeReady(open)
  showThing()
end

local function show(all)
  local things = {}
  for _, item in ipairs(all or {}) do
    -- Another release of the game may have items that this one lacks.
    if tables.ItemInfo[item.id] then
      table.insert(things, item)
    end
  end
  table.sort(things, function(a, b) return a.id < b.id end)
  open = open or things[1] and things[1].id
  window.Fill(card:Child("Things/Items"), "Widgets/Gift", things, function(place, item)
    goods.Show(place, { type = goods.Thing, id = item.id, count = item.count })
    place:Get(CS.SpriteWidget).spriteName = item.id == open and "controls/tile-on" or "controls/list-row"
  end, function(item)
    open = item.id
    show(all)
  end)
  thing.Active = open ~= nil
  card:Child("None").Active = all and not open
  if open then
    showThing()
  end
end

function SetupWindow()
  window.Closes(this.Owner)
  window.Press(thing:Child("Use"), use)
end

function InitWindow()
  window.StartAnew(this.Owner)
  open = nil
  this:BindRemote(this:GameRequest("zvk/item"), show, true)
end
