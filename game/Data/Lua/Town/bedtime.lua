-- The way out of the game.
local text = require "Common/text"

local bedtime = {}

function bedtime.Ask(component)
  component:BroadcastGameEvent("ShowMessageYesNo", text "Ask_Quit", function(answer)
    if answer == "YES" then
      CS.Application.Quit()
    end
  end)
end

return bedtime
