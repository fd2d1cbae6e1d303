-- For developers: shows the stages with the cameras of a fight, but without fighters.

local window = require "Common/window"

local places = {}
for _, path in pairs(CS.ResourceManager.Instance:FindAll "Data/StageFile/") do
  places[#places + 1] = path:match "([^/]+)_xml$"
end

local look = this:GetData("stages/look") or { place = 1, lighter = false, fog = false }
local bar = this.Owner:Child("Bar")
local eye

-- Points the camera at a place on the ground, with a share of the usual angle.
local function frame(x, angle)
  eye:SetParamList({}, {}, angle, 0, x, 0, 0, true, 1)
end

-- Cameras that are created after their scene have to be connected to the game's picture.
local function show(cameras)
  cameras:SetParent(CS.SceneBaseImpl.CurrentScene.Owner)
  CS.GameGlobal.Instance:AssignCameraRenderTexture(cameras:Get(CS.Camera))
  for _, child in pairs(cameras.Children) do
    CS.GameGlobal.Instance:AssignCameraRenderTexture(child:Get(CS.Camera))
  end
end

local function build()
  CS.LoaderScene.g_SceneLoadType = look.lighter and "Low" or ""
  CS.GameDefine.g_EnableFog = look.fog
  CS.LoaderStage.LoadGameStage(places[look.place])

  show(CS.ResourceManager.Instance:InstantiateTemplate("Logic/Scene/CameraEffect", CS.Vector3(0, 25000, 0), CS.Quaternion.Identity))
  local cameras = CS.GameLogic.CreateGameCamera()
  show(cameras)
  eye = cameras:Add(CS.CameraFightRound)
  local stage = CS.LoaderStage.g_StageInfo
  CS.GameLogic.ConfigGameCame(cameras:Get(CS.Camera), stage.mCameraOffPos, stage.mCameraFov)
  eye:SetLimitX(stage.mCameraRange.X, stage.mCameraRange.Y)
  eye:SetHeight(cameras.Transform.Position.Y)
  eye:SetDistance(cameras.Transform.Position.Z)
  eye:SetFov(stage.mCameraFov)
  eye:InitCamera()
end

-- Changes a setting and loads the scene again: a stage is removed only together with its scene.
local function change(name, value)
  look[name] = value
  this:SetData("stages/look", look)
  this:SetData("SceneContext/SceneBalance", "Stages")
  CS.GameGlobal.Instance:ChangeLevel("SceneBalance")
end

-- Returns a path from one side of a wall to the other, for testing.
function FindWay()
  local wall = CS.SceneObject("Wall")
  wall.Layer = CS.LoaderScene.g_SceneWallMask
  wall.Transform.Position = CS.Vector3(0, 0, -3)
  wall:Add(CS.BoxCollider).Size = CS.Vector3(1, 4, 10)
  local way = CS.PathWay.Instance:GetPathList(CS.Vector3(-6, 0, -6), CS.Vector3(6, 0, -6), true)
  wall:DestroyNow()
  local corners = {}
  for _, corner in pairs(way) do
    corners[#corners + 1] = string.format("%g %g", corner.X, corner.Z)
  end
  return table.concat(corners, ", ")
end

function SetupWindow()
  build()
  window.Press(bar:Child("Place"), function() change("place", look.place % #places + 1) end)
  window.Press(bar:Child("Quality"), function() change("lighter", not look.lighter) end)
  window.Press(bar:Child("Fog"), function() change("fog", not look.fog) end)
  window.Press(bar:Child("Open"), function() eye:InitCamera() end)
  local near = false
  window.Press(bar:Child("Zoom"), function()
    near = not near
    frame(0, near and 0.6 or 1)
  end)
  window.Press(bar:Child("Shake"), function() eye:ShakeCamera(6, 0.4, 0.3, 0.8, 0.8, 40) end)
  window.Press(bar:Child("Left"), function() frame(-100, 1) end)
  window.Press(bar:Child("Middle"), function() frame(0, 1) end)
  window.Press(bar:Child("Right"), function() frame(100, 1) end)
  window.Press(bar:Child("Way"), function() print(FindWay()) end)
end
