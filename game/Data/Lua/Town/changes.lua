-- Loads data again that has changed on the server without the player's doing. The server tells what has changed by a PushType.
local stages = require "Town/stages"

local changes = {}
local push = CS.WebSocketTag.PushService

-- Where in the data table the data of each PushType stand.
local places = {
  [1] = "zvk/baseresource", [2] = "zvk/baseinfo", [3] = "zvk/item", [4] = "zvk/actor", [16] = stages.records, [18] = "zvk/ActorGroup/1",
  [33] = "zvk/applylist", [34] = "zvk/applylist", [35] = "zvk/friendlist", [36] = "zvk/friendlist", [37] = "zvk/friendlist", [45] = "zvk/friendlist",
  [98] = "zvk/Shop/1/Goods",
}
local letters = "zvk/mail"

local function reload(place)
  if place then
    CS.DataBindingManager.Instance:HandleRemoteChanged(place, false)
  end
end

-- Listens until the component is destroyed.
function changes.Listen(component)
  component:RegisterWebSocketLuaListener(push, "BasePushMessage", function(message) reload(places[message.pushType]) end)
  component:RegisterWebSocketLuaListener(push, "ScMails", function() reload(letters) end)
end

-- Loads all of it again, because nobody has listened for a while. If the server doesn't answer, the game goes on with what it has.
function changes.CatchUp(component)
  local function load(place)
    CS.DataBindingManager.Instance:SyncRemote(component:GameRequest(place):SyncInput(false):ResetGameWhenFailed(false))
  end
  load(letters)
  for _, place in pairs(places) do
    load(place)
  end
end

return changes
