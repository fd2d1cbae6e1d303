-- Plays cartoons, in a scene of their own.
local settings = require "Town/settings"

local function go(scene)
  CS.GameGlobal.Instance:ChangeLevel(scene)
end

-- Goes on to the town, and remembers that the player has seen the first cartoon.
local function leaveForTown()
  settings.Change(function(preferences) preferences.firstEvening = true end)
  go "SceneCity"
end

-- The cartoon that a new player sees, by its id in the table CartoonConfig.
local cartoon = { FirstEvening = 1 }

-- The window of the cartoon shows this one, and then calls Leave().
cartoon.shown, cartoon.Leave = cartoon.FirstEvening, leaveForTown

-- Shows a cartoon, and then calls leave(), which leads to the next scene. Without it, the town follows.
function cartoon.Show(id, leave)
  cartoon.shown, cartoon.Leave = id, leave or leaveForTown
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
    cartoon.Show(cartoon.FirstEvening)
  end
end

return cartoon
