-- Messages.lua opens it when a detailed load begins; it closes with the load.

local motion = require "Common/motion"
local text = require "Common/text"
local window = require "Common/window"

local tips = 20
local staying, lifting = 0.1, 0.3 -- seconds, once all is there
local night = this.Owner:Child("Night"):Get(CS.BoxCollider2D)
local lamp = require("Fight/Hud/lamp").New(this.Owner:Child("Lamp"))

function InitWindow()
  lamp:Show(0)
  -- With the pad one has to know the keys.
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
  -- It lifts slowly, since what lies behind it first has to find its places. Hands reach through it as soon as that is seen.
  this:RegisterGameEvent("LoadingDetailEnd", function()
    this:DelayInvokeInSeconds(staying + lifting / 2, function() night.Enabled = false end)
    motion.Fade(this.Owner, 0, lifting, { after = staying, always = true, done = function() window.Close "Loading" end })
  end)
end
