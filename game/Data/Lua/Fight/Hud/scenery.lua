-- The scenery of a fight takes part in it: it lies in the dusk, its water draws back before a deep breath, and its
-- lamps light up when the fight is won. It finds them by their names, see game/Scene/README.md.
local motion = require "Common/motion"
local routine = require "Common/routine"
local sound = require "Common/sound"

local scenery = {}
scenery.__index = scenery

local lighting = 0.9 -- seconds, for all lamps
local notes = require("Common/variants").lamp

-- How far the water sinks, in its own units, and the seconds for sinking and coming back.
local ebb = { down = -1.1, seconds = 0.9, back = 0.25 }

local function make(template)
  return CS.ResourceManager.Instance:InstantiateTemplate("Window/FightRound/" .. template, CS.Vector3.Zero, CS.Quaternion.Identity)
end

-- Returns the size of a lamp's light. An object that swings is a lamp if its name begins like this.
local function sizeOf(name)
  return name:find "^Glow" and 1.6 or name:find "^Lantern" and 0.7
end

function scenery.New(script)
  return setmetatable({ script = script, lamps = {}, waters = {} }, scenery)
end

-- "camera" is the one that shows the fighters.
function scenery:Begin(camera)
  self.camera = camera
  self.dusk = make "Dusk"
  self.dusk:SetParent(CS.SceneFight.Instance.mEffectCamera:Child "Behind")
  self.dusk.Transform.LocalPosition = CS.Vector3(0, 0, CS.GameDefine.EFFECT_CAM_DIS)
  self:Resize()
  local scene = CS.LoaderStage.g_RootScene
  for _, thing in pairs(scene and scene:GetAllBelow(CS.Swing, true) or {}) do
    local size = sizeOf(thing.Name)
    if size then
      local light = make "LampLight"
      light.Transform.LocalScale, light.Active = CS.Vector3(size, size, 1), false
      table.insert(self.lamps, { shape = thing.Transform, light = light })
    end
  end
  for _, piece in pairs(scene and scene.Children or {}) do
    table.insert(self.waters, piece:Child "Water" or piece:Child "FRONT/Water")
  end
end

function scenery.End()
  CS.SoundManager.Instance:ChangeMusicVolume(1)
end

-- Makes the dusk as wide as the picture.
function scenery:Resize()
  if self.dusk then
    self.dusk:Child("Veil").Transform.LocalScale = CS.Vector3(1080 / 480 * self.camera.Aspect, 4, 1)
  end
end

-- During a deep breath the music is quieter and the water is low. The water comes back faster than it went.
function scenery:Breathe(on)
  CS.SoundManager.Instance:ChangeMusicVolume(on and 0.5 or 1)
  for _, water in ipairs(self.waters) do
    motion.Move(water, 0, on and ebb.down or 0, on and ebb.seconds or ebb.back)
  end
end

-- Returns the lights of all visible lamps from left to right, each moved in front of its lamp.
function scenery:seen()
  local far, list = self.camera.Owner:Child("Place"):Get(CS.Camera), {}
  for _, lamp in ipairs(self.lamps) do
    local at = far:WorldToViewport(lamp.shape.Position)
    if at.X > 0 and at.X < 1 then
      lamp.light.Transform.Position = self.camera:ViewportToWorld(CS.Vector3(at.X, at.Y, -self.camera.Transform.Position.Z))
      table.insert(list, { x = at.X, light = lamp.light })
    end
  end
  table.sort(list, function(one, other) return one.x < other.x end)
  return list
end

-- Lights the lamps one after the other.
function scenery:Light()
  self.dusk:Child("Won").Active = true
  self.dusk:Child("Veil"):Get(CS.SpriteRenderer).Color = CS.Color(1, 1, 1, 0.6)
  local lamps, heard, began = self:seen(), 0, CS.Clock.Time
  routine.Start(self.script, function(wait)
    for i, lamp in ipairs(lamps) do
      while CS.Clock.Time - began < lighting * (i - 1) / #lamps do
        wait()
      end
      lamp.light.Active = true
      local note = math.ceil(i * notes / #lamps)
      if note > heard then
        heard = note
        sound("lamp-" .. note)
      end
    end
  end)
end

return scenery
