-- Shows the player's friends, and above them those who would like to be.

local window = require "Common/window"
local text = require "Common/text"
local townsfolk = require "Town/people"

local card = this.Owner:Child("Card")

-- Whose request was accepted already: further clicks do nothing.
local greeted = {}

local function greet(row, person)
  if greeted[person.playerId] then
    return
  end
  greeted[person.playerId] = true
  row:Child("Greet").Active = false
  local request = this:GameRequest("zvk/applylist")
  request:Post({ __prototype = "ApiRelationApplyList", targetId = person.playerId, isAgree = true }, function()
    window.Hint(text("Friends_Added", text(person.name)))
    local mirror = CS.DataBindingManager.Instance
    mirror:HandleRemoteChanged("zvk/applylist", false)
    mirror:HandleRemoteChanged("zvk/friendlist", false)
  end, function()
    greeted[person.playerId] = nil
    return false
  end)
end

local function show()
  local people = {}
  for _, person in ipairs(this:GetData "zvk/applylist" or {}) do
    table.insert(people, { id = person.playerId, who = person, asks = true })
  end
  for _, person in ipairs(this:GetData "zvk/friendlist" or {}) do
    table.insert(people, { id = person.playerId, who = person })
  end
  card:Child("None").Active = #people == 0 and this:GetData "zvk/friendlist" ~= nil
  window.Fill(card:Child("List/Items"), "Window/Friends/Friend", people, function(row, person)
    local who = person.who
    local name = text(who.name)
    row:Child("Icon"):Get(CS.SpriteWidget).spriteName = townsfolk.Portrait(who.playerId)
    window.Write(row:Child("Text"), name)
    window.Write(row:Child("Level"), text("Map_Level", who.level))
    row:Child("Level").Transform.LocalPosition = CS.Vector3(row:Child("Text"):Get(CS.Label).printedSize.X - 372, 22, 0)
    window.Write(row:Child("Line"), person.asks and text("Friends_Wants", name) or text(who.sign))
    window.Write(row:Child("State"), person.asks and "" or text(who.lastLogoutTime == 0 and "Friends_Here" or "Friends_Away"))
    row:Child("Greet").Active = person.asks == true and not greeted[who.playerId]
    window.Press(row:Child("Greet"), function() greet(row, who) end)
  end)
end

function SetupWindow()
  window.Closes(this.Owner)
end

function InitWindow()
  window.StartAnew(this.Owner)
  this:BindRemote(this:GameRequest("zvk/applylist"), show, false)
  this:BindRemote(this:GameRequest("zvk/friendlist"), show, true)
end
