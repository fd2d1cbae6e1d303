-- Money and items: their names and icons, and what happens when the player receives or spends them.
local routine = require "Common/routine"
local tables = require "Common/tables"
local playSound = require "Common/sound"
local text = require "Common/text"
local window = require "Common/window"

local goods = { Experience = 1, Glass = 5, Coins = 7, Thing = 11 }

local money = {
  [goods.Experience] = { icon = "Interface.icons/experience" },
  [goods.Glass] = { name = "money_glass_name", price = "Price_Glass", icon = "Interface.icons/gem" },
  [goods.Coins] = { name = "money_coins_name", price = "Price_Coins", icon = "Interface.icons/coin" },
}

-- How many seconds a shown amount takes to count up or down to a new one.
local countSeconds = 0.5

-- Another release of the game may have money and items that this one lacks. They are called "?" and have a question mark as their icon, so
-- that the shop or the letter with them still shows.
function goods.Name(resource)
  local key = money[resource.type] and money[resource.type].name or "items_" .. resource.id .. "_name"
  local name = text(key)
  return name ~= key and name or "?"
end

function goods.Icon(resource)
  return (money[resource.type] or tables.ItemInfo[resource.id] or { icon = "Interface.icons/question" }).icon
end

-- Shows a resource on a "Widgets/Gift", or on another object with an Icon and a Count.
function goods.Show(place, resource, size)
  window.Draw(place:Child("Icon"), goods.Icon(resource), size or 80)
  window.Write(place:Child("Count"), goods.Count(resource.count))
end

-- Writes a number with separators from five digits on: 12480 as "12,480", but 2480 as it stands on price tags.
function goods.Count(number)
  if number < 10000 then
    return tostring(number)
  end
  return (tostring(number):reverse():gsub("(%d%d%d)", "%1,"):reverse():gsub("^,", ""))
end

-- Returns a price in words: "60 lamp pennies", or "Paper star × 3".
function goods.Price(price)
  local kind, count = money[price.type], goods.Count(price.count)
  return kind and text(kind.price, count) or text("Hint_GotThing", goods.Name(price), count)
end

-- Counts the number on a label up or down to a new one.
local counts = setmetatable({}, { __mode = "k" })
local function runTo(place, number)
  local label = place:Get(CS.Label)
  local from = tonumber((label.text:gsub(",", "")))
  counts[place] = number
  if not from or from == number or not place.ActiveInHierarchy then
    label.text = goods.Count(number)
    return
  end
  routine.Start(label, function(wait)
    local begun = CS.Clock.UnscaledTime
    local part = 0
    while part < 1 and counts[place] == number do
      part = math.min(1, (CS.Clock.UnscaledTime - begun) / countSeconds)
      label.text = goods.Count(math.floor(from + (number - from) * part + 0.5))
      wait()
    end
  end)
end

-- Shows the player's money on two "Widgets/Amount" named "Coins" and "Glass", from the reply of "zvk/baseresource".
function goods.ShowPurse(place, reply)
  local held = {}
  for _, resource in ipairs(reply and reply.result or {}) do
    held[resource.type] = resource.count
  end
  for name, kind in pairs { Coins = goods.Coins, Glass = goods.Glass } do
    local label = place:Child(name .. "/Text")
    if reply then
      runTo(label, held[kind] or 0)
    else
      window.Write(label, "")
    end
  end
  return held
end

-- Updates the data table with the changes that a server has reported.
function goods.Mirror(changes)
  local mirror = CS.DataBindingManager.Instance
  for _, change in ipairs(changes or {}) do
    local resource = change.baseRes
    local isThing = resource.type == goods.Thing
    if isThing and resource.count == 0 then
      mirror:HandleRemoteDeleted("zvk/item/" .. resource.id)
    else
      mirror:HandleRemoteChanged(isThing and "zvk/item/" .. resource.id or "zvk/baseresource", false)
    end
  end
end

-- How many things are told by name. If there are more, the last name makes room for the number of the others.
local mostNames = 8

-- Tells the player what has been received.
function goods.Tell(changes)
  local came, sound = {}, "reward"
  for _, change in ipairs(changes or {}) do
    local resource = change.baseRes
    if resource.type == goods.Experience then
      -- The town shows it by itself.
    elseif resource.countDelta > 0 then
      local name = goods.Name(resource)
      came[#came + 1] = not came[name] and name or nil
      came[name] = (came[name] or 0) + resource.countDelta
    else
      sound = "coin"
    end
  end
  if #came > 0 then
    playSound(sound)
    local words = {}
    for i = 1, #came <= mostNames and #came or mostNames - 1 do
      local name = came[i]
      words[i] = came[name] == 1 and name or text("Hint_GotThing", name, goods.Count(came[name]))
    end
    if #came > mostNames then
      words[mostNames] = text("Hint_MoreThings", #came - mostNames + 1)
    end
    window.Hint(text("Hint_InYourBag", table.concat(words, text "Hint_Comma")))
  end
end

function goods.Receive(changes)
  goods.Mirror(changes)
  goods.Tell(changes)
end

return goods
