-- Lies beside the window manager and hears "OnLinkClick" (name): a link in a letter or in the news opens the window that it
-- names. Letters come from outside, so only the town's own windows open.

local window = require "Common/window"

local ways = { Bag = true, Chat = true, Friends = true, Letters = true, LineUp = true, Map = true, News = true, Shop = true }

this:RegisterGameEvent("OnLinkClick", function(arguments)
  if ways[arguments[0]] then
    window.Open(arguments[0])
  end
end)
