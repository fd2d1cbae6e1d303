-- Runs on the object of the window manager. When the player clicks a link in a letter or in the news, "OnLinkClick"
-- (name) opens the window that it names. Letters come from outside, so they can open only the windows listed here.

local window = require "Common/window"

local allowed = { Bag = true, Chat = true, Friends = true, Letters = true, LineUp = true, Map = true, News = true, Shop = true }

this:RegisterGameEvent("OnLinkClick", function(arguments)
  if allowed[arguments[0]] then
    window.Open(arguments[0])
  end
end)
