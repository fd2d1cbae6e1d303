-- The ways out of a fight, the same with cards and with the pad: its pause, and the card that tells how it went.
local stages = require "Town/stages"
local window = require "Common/window"

local ways = { isPaused = false }
ways.__index = ways

-- "button" is the one that pauses, "help" the key of the text that says how it goes. goesOn() after each pause.
function ways.New(button, help, goesOn)
  local made = setmetatable({ button = button, help = help, goesOn = goesOn }, ways)
  window.PressOrBack(button, function() made:Ask() end)
  return made
end

-- Leaves for the town or for the same fight once more.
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
    self.goesOn()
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

-- Has the card made once while the fight still loads: it opens in the best moment of all.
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
