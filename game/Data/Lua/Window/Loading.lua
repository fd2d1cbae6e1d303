-- Shows the progress of a longer load. Messages.lua opens it, and it closes itself when the load ends.

local motion = require "Common/motion"
local text = require "Common/text"
local window = require "Common/window"

local tips = 20
local staying, lifting = 0.1, 0.3 -- seconds after the load: until the picture begins to fade, and for fading
local night = this.Owner:Child("Night"):Get(CS.BoxCollider2D)
local lamp = require("Fight/Hud/lamp").New(this.Owner:Child("Lamp"))

function InitWindow()
  lamp:Show(0)
  -- Before a fight with the pad, the tip explains the keys.
  local set = this:GetData "FightInitInfo"
  window.Write(this.Owner:Child("Tip"), text(set and set.pad and "Fight_HelpPad" or "Loading_Tip_" .. CS.Chance.Below(tips)))
  this:RegisterGameEvent("LoadingDetailProgress", function(arguments)
    local steps = math.floor(arguments[0] * 6)
    if steps ~= lamp.steps then
      lamp:Show(steps)
    end
  end)
  motion.Fade(this.Owner, 1, 0)
  night.Enabled = true
  -- It fades slowly, because the scene behind it first has to settle. Halfway through, the scene can be touched.
  this:RegisterGameEvent("LoadingDetailEnd", function()
    this:DelayInvokeInSeconds(staying + lifting / 2, function() night.Enabled = false end)
    motion.Fade(this.Owner, 0, lifting, { after = staying, always = true, done = function() window.Close "Loading" end })
  end)
end
