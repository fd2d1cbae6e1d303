-- Shows one message with its buttons. Opened by Messages.lua.

local window = require "Common/window"

local card = this.Owner:Child("Card")
local answered

-- Closes the message and calls back, only once.
local function answer(word)
  return function()
    local tell = answered
    answered = nil
    if tell then
      window.Close("Message")
      tell(word)
    end
  end
end

function SetupWindow()
  window.PressOrBack(card:Child("OK"), answer "OK")
  window.Press(card:Child("Yes"), answer "YES")
  window.PressOrBack(card:Child("No"), answer "NO")
end

function Show(words, asks, callback)
  answered = callback
  -- Otherwise the keys would still go to what the player pressed last, and Escape could put another question behind this one. Only a
  -- field in which the player is writing keeps them.
  if not CS.TextInput.IsActive then
    CS.EventCamera.selectedObject = nil
  end
  window.Write(card:Child("Text"), words)
  card:Child("OK").Active = not asks
  card:Child("Yes").Active = asks
  card:Child("No").Active = asks
end
