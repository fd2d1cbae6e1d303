-- Who nods to the keeper, and above them who would like to.

local window = require "Common/window"
local text = require "Common/text"
local folk = require "Town/people"

local card = this.Owner:Child("Card")

-- A greeting is meant once, however often the hand says it.
local greeted = {}

local function Greet(row, person)
  if greeted[person.playerId] then
    return
  end
  greeted[person.playerId] = true
  row:Child("Greet").Active = false
  local request = this:GameRequest("zvk/applylist")
  request:Post({ __prototype = "ApiRelationApplyList", targetId = person.playerId, isAgree = true }, function()
    window.hint(text("Friends_Added", text(person.name)))
    local mirror = CS.DataBindingManager.Instance
    mirror:HandleRemoteChanged("zvk/applylist", false)
    mirror:HandleRemoteChanged("zvk/friendlist", false)
  end, function()
    greeted[person.playerId] = nil
    return false
  end)
end

local function Show()
  local people = {}
  for _, person in ipairs(this:GetData "zvk/applylist" or {}) do
    table.insert(people, { id = person.playerId, who = person, asks = true })
  end
  for _, person in ipairs(this:GetData "zvk/friendlist" or {}) do
    table.insert(people, { id = person.playerId, who = person })
  end
  card:Child("None").Active = #people == 0 and this:GetData "zvk/friendlist" ~= nil
  window.fill(card:Child("List/Items"), "Window/Friends/Friend", people, function(row, person)
    local who = person.who
    local name = text(who.name)
    row:Child("Icon"):Get(CS.SpriteWidget).spriteName = folk.Portrait(who.playerId)
    window.write(row:Child("Text"), name)
    window.write(row:Child("Level"), text("Map_Level", who.level))
    row:Child("Level").Transform.LocalPosition = CS.Vector3(row:Child("Text"):Get(CS.Label).printedSize.X - 372, 22, 0)
    window.write(row:Child("Line"), person.asks and text("Friends_Wants", name) or text(who.sign))
    window.write(row:Child("State"), person.asks and "" or text(who.lastLogoutTime == 0 and "Friends_Here" or "Friends_Away"))
    row:Child("Greet").Active = person.asks == true and not greeted[who.playerId]
    window.pressAnew(row:Child("Greet"), function() Greet(row, who) end)
  end)
end

function SetupWindow()
  window.closes(this.Owner)
end

function InitWindow()
  this:BindRemote(this:GameRequest("zvk/applylist"), Show, false)
  this:BindRemote(this:GameRequest("zvk/friendlist"), Show, true)
end
