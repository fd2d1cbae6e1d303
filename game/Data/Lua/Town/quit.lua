-- Asks the player whether to end the game, and ends it.
local text = require "Common/text"

local quit = {}

function quit.Ask(component)
  component:BroadcastGameEvent("ShowMessageYesNo", text "Ask_Quit", function(answer)
    if answer == "YES" then
      CS.Application.Quit()
    end
  end)
end

return quit
