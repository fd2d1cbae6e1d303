-- The ways out of a fight, with cards or with the pad: the pause, and the card with the result.
local stages = require "Town/stages"
local window = require "Common/window"

local ways = { isPaused = false }
ways.__index = ways

-- "button" pauses the fight. "help" is the key of the text that explains how to play. onResume() is called after each pause.
function ways.New(button, help, onResume)
  local made = setmetatable({ button = button, help = help, onResume = onResume }, ways)
  window.PressOrBack(button, function() made:Ask() end)
  return made
end

-- Goes to the town, or begins the same fight again.
local function leave(answer)
  if answer == "Again" then
    stages.Again()
  else
    CS.FightBase.Instance:LeaveGameLua "SceneCity"
  end
end

function ways:pause(on)
  self.isPaused = on
  self.button:Get(CS.SpriteWidget).spriteName = on and "pause-on" or "pause-off"
  CS.SceneFight.Instance:PauseGame(on)
  if not on then
    self.onResume()
  end
end

function ways:Ask()
  if self.isPaused or not CS.SceneFight.Instance:EnablePauseGame() then
    return
  end
  self:pause(true)
  window.Open("FightPause", self.help, function(word)
    self:pause(false)
    if word == "leave" then
      stages.Leave()
      leave "Town"
    end
  end)
end

-- Creates the result card once while the fight is loading, so that it opens without a delay at the end.
function ways.Prepare()
  CS.ResourceManager.Instance:InstantiateWindowTemplate("FightResult/FightResult"):Destroy()
end

-- "reason" and "done" as in Fight/screen.lua.
function ways.End(won, reason, done)
  window.Open("FightResult", won, reason, function(answer)
    done(answer)
    leave(answer)
  end)
end

return ways
