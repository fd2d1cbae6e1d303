-- What is said in town. It comes over the push connection and stands in the data table, at "town/chat", "town/whispers" and
-- "town/notices": lists of { who, words, face, isOwn, isKey }, to be read with chat.Who and chat.Words, since the player may choose
-- another language meanwhile. Old lines go once there are too many; "gone" is how many have.
local text = require "Common/text"
local signOut = require "Town/signOut"

local chat = {
  town = { path = "town/chat", channel = 1 },
  whispers = { path = "town/whispers", channel = 3 },
  notices = { path = "town/notices", channel = 2 },
}
local push = CS.WebSocketTag.PushService
local mostLines = 5000
local listens = false

local byChannel = {}
for _, place in pairs { chat.town, chat.whispers, chat.notices } do
  byChannel[place.channel] = place
  place.lines = { gone = 0 }
  place.read = 0
end

-- The townsfolk speak the player's language: the server sends the keys of their texts. Players speak their own.
function chat.Words(line)
  return line.isKey and text(line.words) or line.words
end

function chat.Who(line)
  return line.isKey and text(line.who) or line.who
end

local function publish(place)
  CS.DataBindingManager.Instance:SetData(place.path, place.lines)
end

function chat.Hear(message)
  local place = byChannel[message.channel] or chat.town
  local lines = place.lines
  local isOwn = message.senderId == CS.BrannockManager.Instance:GetOpenId()
  local isKey = message.localStr ~= ""
  table.insert(lines, {
    who = message.sender,
    words = isKey and message.localStr or message.content,
    isKey = isKey,
    face = message.senderId,
    isOwn = isOwn,
  })
  if #lines > mostLines then
    table.remove(lines, 1)
    lines.gone = lines.gone + 1
  end
  if not isOwn then
    place.partner = message.senderId
  end
  publish(place)
end

-- Lines that nobody has looked at yet.
function chat.New(place)
  return #place.lines + place.lines.gone - place.read
end

function chat.Read(place)
  place.read = #place.lines + place.lines.gone
end

-- Goes on as long as the component does. What was said before is told once, at the first coming in.
function chat.Listen(component)
  component:RegisterWebSocketLuaListener(push, "WorldMessage", chat.Hear)
  if listens then
    return publish(chat.town)
  end
  listens = true
  CS.BrannockManager.Instance:RegisterWebSocketKickCallback(push, function(connection)
    signOut(connection.DisconnectReason, connection.BanReason, connection.BanTime)
  end)
  component:WebSocketSendLua(push, "CsLogin", {})
end

-- A whisper goes to whoever whispered last.
function chat.Say(component, words, place)
  component:GameRequest("zvk/chat"):SyncInput(false):Post(
    { __prototype = "ApiChat", content = words, channel = place.channel, target_id = place == chat.whispers and place.partner or "" }, nil, nil)
end

return chat
