-- Messages.lua opens it when a detailed load begins; it closes with the load.

local text = require "Common/text"
local window = require "Common/window"

local tips = 20
local lamp = require("Fight/Hud/lamp").New(this.Owner:Child("Lamp"))

function InitWindow()
  lamp:Show(0)
  window.write(this.Owner:Child("Tip"), text("Loading_Tip_" .. CS.Chance.Below(tips)))
  this:RegisterGameEvent("LoadingDetailProgress", function(arguments)
    local steps = math.floor(arguments[0] * 6)
    if steps ~= lamp.steps then
      lamp:Show(steps)
    end
  end)
  this:RegisterGameEvent("LoadingDetailEnd", function() window.close "Loading" end)
end
