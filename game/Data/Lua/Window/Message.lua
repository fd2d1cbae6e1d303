-- One message with its buttons. Opened by Messages.lua.

local window = require "Common/window"

local card = this.Owner:Child("Card")
local answered

-- One question has one answer.
local function Answer(word)
  return function()
    local tell = answered
    answered = nil
    if tell then
      window.close("Message")
      tell(word)
    end
  end
end

function SetupWindow()
  window.pressOrBack(card:Child("OK"), Answer "OK")
  window.press(card:Child("Yes"), Answer "YES")
  window.pressOrBack(card:Child("No"), Answer "NO")
end

function Show(words, asks, callback)
  answered = callback
  window.write(card:Child("Text"), words)
  card:Child("OK").Active = not asks
  card:Child("Yes").Active = asks
  card:Child("No").Active = asks
end
