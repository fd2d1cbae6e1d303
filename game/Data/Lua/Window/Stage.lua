-- Shows one stage before the fight: its foes and rewards.

local book = require "Fight/book"
local goods = require "Town/goods"
local stages = require "Town/stages"
local tables = require "Common/tables"
local text = require "Common/text"
local window = require "Common/window"

local card = this.Owner:Child("Card")
local number

-- Returns each kind of foe once, with its number, the most dangerous last.
local function foes()
  local kinds = {}
  for _, wave in ipairs(book.Waves(number)) do
    for _, foe in ipairs(wave) do
      if not kinds[foe.kind] then
        kinds[foe.kind] = { name = foe.kind.name, id = foe.kind.id, count = 0 }
        table.insert(kinds, kinds[foe.kind])
      end
      kinds[foe.kind].count = kinds[foe.kind].count + 1
    end
  end
  table.sort(kinds, function(a, b) return a.id < b.id end)
  return kinds
end

local function showRewards(isWon)
  local row = tables.DungeonReward[number]
  window.Write(card:Child("Brings"), text(isWon and "Map_Reward" or "Map_FirstReward"))
  window.Fill(card:Child("Rewards"), "Window/FightResult/Reward", isWon and row.dropDisplay or row.dropDisplayFirst, function(place, reward)
    window.Draw(place:Child("Icon"), goods.Icon(reward), 66)
    window.Write(place:Child("Count"), goods.Count(reward.count))
  end)
end

function SetupWindow()
  window.Closes(this.Owner)
  window.Press(card:Child("Cards"), function() stages.Go(number, false) end)
  window.Press(card:Child("Pad"), function() stages.Go(number, true) end)
end

function Show(stage, isWon)
  number = stage
  window.Write(card:Child("Title"), text("stages_" .. stage .. "_name"))
  window.Write(card:Child("About"), text("stages_" .. stage .. "_about"))
  window.Fill(card:Child("Foes"), "Window/Stage/Foe", foes(), function(place, foe)
    place:Get(CS.SpriteWidget).spriteName = "face-" .. foe.name
    window.Write(place:Child("Count"), "× " .. foe.count)
  end)
  showRewards(isWon)
end
