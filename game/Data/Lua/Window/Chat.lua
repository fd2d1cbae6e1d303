-- The town's talk, the newest line below.

local window = require "Common/window"
local chat = require "Town/chat"

local card = this.Owner:Child("Card")
local talk = card:Child("Talk")
local own = card:Child("Own"):Get(CS.InputField)

local function Show(lines)
  window.fill(talk:Child("Items"), "Window/Chat/Line", lines or {}, function(place, line)
    place:Child("Name").Active = not line.isOwn
    place:Child("Theirs").Active = not line.isOwn
    place:Child("Mine").Active = line.isOwn
    window.write(place:Child("Name"), chat.Translate(line.who))
    window.speak(place:Child(line.isOwn and "Mine" or "Theirs"), chat.Translate(line.words))
  end)
  talk:Get(CS.ScrollView):ResetPosition()
end

local function Say()
  if own.value ~= "" then
    chat.Say(this, own.value)
    own.value = ""
  end
end

function SetupWindow()
  window.closes(this.Owner)
  window.press(card:Child("Send"), Say)
  own.onSubmit:Add(Say)
end

function InitWindow()
  this:Bind("town/chat", Show, true)
end
