-- Money and things: how they are called and drawn, and what happens when they change hands.
local routine = require "Common/routine"
local tables = require "Common/tables"
local text = require "Common/text"
local variants = require "Common/variants"
local window = require "Common/window"

local goods = { Experience = 1, Glass = 5, Coins = 7, Thing = 11 }

local money = {
  [goods.Experience] = { icon = "Interface.icons/experience" },
  [goods.Glass] = { name = "money_glass_name", price = "Price_Glass", icon = "Interface.icons/gem" },
  [goods.Coins] = { name = "money_coins_name", price = "Price_Coins", icon = "Interface.icons/coin" },
}

-- Seconds in which an amount runs to the new one.
local counting = 0.5

function goods.Name(resource)
  return text(money[resource.type] and money[resource.type].name or "items_" .. resource.id .. "_name")
end

function goods.Icon(resource)
  return money[resource.type] and money[resource.type].icon or tables.ItemInfo[resource.id].icon
end

-- On a "Widgets/Gift", or something else with an icon and a count.
function goods.Show(place, resource, size)
  window.Draw(place:Child("Icon"), goods.Icon(resource), size or 80)
  window.Write(place:Child("Count"), goods.Count(resource.count))
end

-- 12480 reads 12,480.
function goods.Count(number)
  return (tostring(number):reverse():gsub("(%d%d%d)", "%1,"):reverse():gsub("^,", ""))
end

-- What something costs, as one says it: "60 lamp pennies".
function goods.Price(price)
  return text(money[price.type].price, goods.Count(price.count))
end

-- Money that comes or goes is seen to do so.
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
      part = math.min(1, (CS.Clock.UnscaledTime - begun) / counting)
      label.text = goods.Count(math.floor(from + (number - from) * part + 0.5))
      wait()
    end
  end)
end

-- On two "Widgets/Amount" named "Coins" and "Glass", from the reply of "zvk/baseresource".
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

-- Takes over what a reply says has changed.
function goods.Mirror(changes)
  local mirror = CS.DataBindingManager.Instance
  for _, change in ipairs(changes or {}) do
    local now = change.baseRes
    local isThing = now.type == goods.Thing
    if isThing and now.count == 0 then
      mirror:HandleRemoteDeleted("zvk/item/" .. now.id)
    else
      mirror:HandleRemoteChanged(isThing and "zvk/item/" .. now.id or "zvk/baseresource", false)
    end
  end
end

-- Tells the player what came in. Replies that belong together share a table for it.
function goods.Tell(changes, came)
  came = came or {}
  local sound = "reward"
  for _, change in ipairs(changes or {}) do
    local now = change.baseRes
    if now.type == goods.Experience then
      -- The town shows it by itself.
    elseif now.countDelta > 0 then
      local name = goods.Name(now)
      came[#came + 1] = not came[name] and name or nil
      came[name] = (came[name] or 0) + now.countDelta
    else
      sound = "coin-" .. math.random(variants.coin)
    end
  end
  if #came > 0 then
    CS.SoundManager.Instance:PlaySound("Sound/" .. sound)
    local words = {}
    for i, name in ipairs(came) do
      words[i] = came[name] == 1 and name or text("Hint_GotThing", name, goods.Count(came[name]))
    end
    window.Hint(text("Hint_InYourBag", table.concat(words, ", ")))
  end
end

function goods.Receive(changes, came)
  goods.Mirror(changes)
  goods.Tell(changes, came)
end

return goods
