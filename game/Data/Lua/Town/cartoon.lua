-- Plays the cartoon of the first evening, in a scene of its own.
local settings = require "Town/settings"

local cartoon = {}

-- Its id in the table CartoonConfig.
cartoon.FirstEvening = 1

local function go(scene)
  CS.GameGlobal.Instance:ChangeLevel(scene)
end

function cartoon.Show()
  CS.DataBindingManager.Instance.DefaultDataBinding:SetData("SceneContext/SceneCartoon", "Cartoon")
  go "SceneCartoon"
end

-- If the window of the cartoon can't open, its scene is black. So the player goes on to the town, and sees the cartoon another time.
CS.UIWindowManager.Instance:RegisterGameEvent("LoadingQuickEnd", function()
  if CS.Scenes.Current == "SceneCartoon" and not CS.UIWindowManager.Instance:FindWindow "Cartoon" then
    go "SceneCity"
  end
end)

-- Goes to the town. A new player sees the cartoon first.
function cartoon.EnterTown()
  if CS.ConfigDataManager.Instance.Preferences.firstEvening then
    go "SceneCity"
  else
    cartoon.Show()
  end
end

-- Goes on to the town, and remembers that the player has seen the cartoon.
function cartoon.Leave()
  settings.Change(function(preferences) preferences.firstEvening = true end)
  go "SceneCity"
end

return cartoon
