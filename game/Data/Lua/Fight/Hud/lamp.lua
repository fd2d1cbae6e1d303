-- The lamp beside the hand. Each card that is played lights a step of it, and a full lamp offers the specials.
local motion = require "Common/motion"
local sound = require "Common/sound"

local lamp = {}
lamp.__index = lamp

local maxSteps = require("Fight/numbers").lamp.full

function lamp.New(place)
  return setmetatable({ place = place, steps = 0 }, lamp)
end

-- Shows the lamp with this number of steps.
function lamp:Show(steps)
  self.steps = steps
  local full = steps == maxSteps
  self.place:Get(CS.SpriteWidget).spriteName = full and "lamp-full" or steps > 0 and "lamp-lit" or "lamp-dark"
  for step = 1, maxSteps do
    local name = full and "lamp-step-full" or step <= steps and "lamp-step-lit" or "lamp-step-dark"
    self.place:Child("Steps/" .. step):Get(CS.SpriteWidget).spriteName = name
  end
  local flame = self.place:Child("Flame")
  flame.Active = steps > 0 and not full
  local size = 0.4 + 0.12 * steps
  flame.Transform.LocalScale = CS.Vector3(size, size, 1)
end

function lamp:IsFull()
  return self.steps == maxSteps
end

-- Lights one more step, with its sound.
function lamp:Light()
  if self.steps == maxSteps then
    return
  end
  self:Show(self.steps + 1)
  sound("lamp-" .. self.steps)
  if self.steps == maxSteps then
    sound "lamp-full"
  end
  local step = self.place:Child("Steps/" .. self.steps)
  step.Transform.LocalScale = CS.Vector3(1.5, 1.5, 1)
  motion.Grow(step, 1, 0.2)
end

-- Empties the lamp after a special.
function lamp:Spend()
  self:Show(0)
  sound "lamp-spent"
end

-- Lets the lamp pulse while specials can be played but the cards show.
function lamp:Pulse(on)
  local tween = self.place:Get(CS.TweenScale)
  if tween.Enabled ~= on then
    tween:ResetToBeginning()
    tween.Enabled = on
  end
end

return lamp
