-- The chat. Lines arrive over the push connection and are kept in the data table, at "town/chat", "town/whispers" and
-- "town/notices", as lists of { who, words, face, isOwn, isKey }. Read them with chat.Who and chat.Words, because the
-- player may change the language. The oldest lines are removed when there are too many; "gone" is how many were.
local text = require "Common/text"
local changes = require "Town/changes"
local sendChange = require "Town/send"
local signOut = require "Town/signOut"

local chat = {
  town = { path = "town/chat", channel = 1 },
  whispers = { path = "town/whispers", channel = 3 },
  notices = { path = "town/notices", channel = 2 },
}
local push = CS.WebSocketTag.PushService
local manager = CS.UIWindowManager.Instance
local maxLines = 5000

-- Longer lines and names are cut off. Nobody can type them, but somebody's own program could send them, and drawing them takes seconds.
local maxCharacters = 300
local function cut(words)
  return words:sub(1, (utf8.offset(words, maxCharacters + 1) or 0) - 1)
end

local isSignedIn = false

-- The connection ends for good with these reasons if the server can't be reached for a moment, or if it or a proxy before it has restarted.
-- In the town, a new one is opened after a pause, in seconds. The player is signed out only when all pauses are used up.
local outages = { [1007] = "ReconnectFailed", [1008] = "ServerClose", [1010] = "ReconnectReject" }
local pauses = { 1, 5, 10, 20 }
local failures, hasOpened, hasMissed = 0, false, false

local byChannel = {}
for _, place in pairs { chat.town, chat.whispers, chat.notices } do
  byChannel[place.channel] = place
  place.lines = { gone = 0 }
  place.read = 0
end

-- For the townsfolk, the server sends the keys of texts in the player's language. Lines of
-- players are shown as they were written.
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
    who = cut(message.sender),
    words = isKey and message.localStr or cut(message.content),
    isKey = isKey,
    face = message.senderId,
    isOwn = isOwn,
  })
  if #lines > maxLines then
    table.remove(lines, 1)
    lines.gone = lines.gone + 1
  end
  if not isOwn then
    place.partner = lines[#lines]
  end
  publish(place)
end

-- The number of unread lines.
function chat.New(place)
  return #place.lines + place.lines.gone - place.read
end

function chat.Read(place)
  place.read = #place.lines + place.lines.gone
end

local function onLost(component, connection)
  local reason, wasOpen = connection.DisconnectReason, connection.SessionId > 0
  failures, hasOpened = wasOpen and 1 or failures + 1, hasOpened or wasOpen
  -- If none has ever been open, the next one has to sign in. That may be after a fight, without the pause below.
  isSignedIn, hasMissed = hasOpened, true
  if CS.Scenes.Current ~= "SceneCity" or not outages[reason] or not pauses[failures] then
    return signOut(reason, connection.BanReason, connection.BanTime)
  end
  component:DelayInvokeInSeconds(pauses[failures], function() chat.Listen(component) end)
end

-- Receives lines, and news of changed data, from now on, also while the player is in a fight. The first time it also signs in, and the
-- server then sends the earlier lines.
function chat.Listen(component)
  changes.Listen()
  manager:UnregisterWebSocketLuaListener(push, "WorldMessage", chat.Hear)
  manager:RegisterWebSocketLuaListener(push, "WorldMessage", chat.Hear)
  CS.BrannockManager.Instance:RegisterWebSocketKickCallback(push, function(connection) onLost(component, connection) end)
  if hasMissed then
    hasMissed = false
    changes.CatchUp()
  end
  if isSignedIn then
    return publish(chat.town)
  end
  isSignedIn = true
  component:WebSocketSendLua(push, "CsLogin", {})
end

-- The player's lines that the server hasn't answered yet, the oldest first, as { line =, failed = }. Only that one is under way: on a bad
-- connection, a later one could overtake it.
local unanswered = {}

local function send()
  local first = unanswered[1]
  local function goOn()
    table.remove(unanswered, 1)
    if unanswered[1] then
      send()
    end
  end
  sendChange("zvk/chat", "Post", first.line, goOn, function()
    goOn()
    first.failed()
  end)
end

-- Sends a line, or calls failed(). A whisper answers "partner", a line of the player who gets it.
function chat.Say(words, place, partner, failed)
  local line = { __prototype = "ApiChat", content = words, channel = place.channel, target_id = place == chat.whispers and partner and partner.face or "" }
  table.insert(unanswered, { line = line, failed = failed })
  if #unanswered == 1 then
    send()
  end
end

return chat
