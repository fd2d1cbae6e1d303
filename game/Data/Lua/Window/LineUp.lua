-- Who stands where. Touch two lamplighters to change their places; that is saved at once.

local window = require "Common/window"
local text = require "Common/text"
local people = require "Town/people"

local resource = "zvk/ActorGroup/1"
local places = { "LineUp_Front", "LineUp_Middle", "LineUp_Back", "LineUp_OnCall" }
local values = { Health = 1, Strength = 3, Armour = 5, Light = 6 }

local actors = {}
local members = {}
local chosen

local function Save()
  this:GameRequest(resource):SyncInput(false):Patch({ __prototype = "ApiActorGroup", members = members }, function()
    window.hint(text "LineUp_Saved")
  end, nil)
end

local Show

local function Touch(member)
  if chosen and chosen ~= member then
    chosen.actorUid, member.actorUid = member.actorUid, chosen.actorUid
    chosen = nil
    Save()
  else
    chosen = chosen ~= member and member or nil
  end
  Show()
end

function Show()
  window.fill(this.Owner:Child("Card/Places"), "Window/LineUp/Place", members, function(place, member)
    local actor = actors[member.actorUid]
    window.write(place:Child("Where"), text(places[member.index]))
    window.draw(place:Child("Icon"), people.Portrait(actor.id), 216)
    window.write(place:Child("Name"), people.Name(actor.id))
    for name, type in pairs(values) do
      window.write(place:Child(name .. "/Count"), actor.values[type])
    end
    window.mark(place, member == chosen)
  end, Touch)
end

local function Meet()
  local all, group = this:GetData "zvk/actor", this:GetData(resource)
  if not all or not group then
    return
  end
  for _, actor in ipairs(all) do
    actor.values = {}
    for _, value in ipairs(actor.attrs) do
      actor.values[value.type] = value.value
    end
    actors[actor.uid] = actor
  end
  members = group.result.members
  table.sort(members, function(a, b) return a.index < b.index end)
  Show()
end

function SetupWindow()
  window.closes(this.Owner)
end

function InitWindow()
  chosen = nil
  this:BindRemote(this:GameRequest("zvk/actor"), Meet)
  this:BindRemote(this:GameRequest(resource), Meet, true)
end
