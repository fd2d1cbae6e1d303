-- One message with its buttons. Opened by Messages.lua.

local card = this.Owner:Child("Card")
local answered

local function Answer(word)
  return function()
    CS.UIWindowManager.Instance:RecycleWindow("Message")
    answered(word)
  end
end

function SetupWindow()
  CS.UIWindowHelp.BindButtonEvent(card:Child("OK"), Answer "OK")
  CS.UIWindowHelp.BindButtonEvent(card:Child("Yes"), Answer "YES")
  CS.UIWindowHelp.BindButtonEvent(card:Child("No"), Answer "NO")
end

function Show(text, asks, callback)
  answered = callback
  card:Child("Text"):Get(CS.Label).text = text
  card:Child("OK").Active = not asks
  card:Child("Yes").Active = asks
  card:Child("No").Active = asks
end
