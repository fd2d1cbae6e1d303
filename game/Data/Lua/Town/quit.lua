-- Asks the player whether to end the game, and ends it.
local text = require "Common/text"
local window = require "Common/window"

local quit = {}

function quit.Ask()
  window.Ask(text "Ask_Quit", CS.Application.Quit)
end

return quit
