-- Plays the cartoon with the comments of the townsfolk, and then goes on to the next scene. The clips have their
-- own buttons to skip; the one here pauses. The key Back ends a pause first; otherwise it skips.

local window = require "Common/window"
local text = require "Common/text"
local cartoon = require "Town/cartoon"

local hold = this.Owner:Child("Corner/Pause")
local sign = this.Owner:Child("Paused")

local function show(isPaused)
  sign.Active = isPaused
  hold:Child("Icon"):Get(CS.SpriteWidget).spriteName = isPaused and "icons/play" or "icons/pause"
end

-- Seconds between two comments, and how many characters a lane gets free by in this time. Chinese characters are twice as wide.
local pause = 1.2
local characters = 4

local waiting = {}

local function beginComments(clip)
  local comments = CS.DanmukuManager.Instance
  local view = CS.World.Find "Danmu"
  view:Get(CS.UIDanmuku):Execute()
  comments:InitDanmuPool(view)
  comments:StartDanmuRoutine()
  waiting = {}
  local key = "cartoons_" .. cartoon.shown .. "_comments_" .. clip .. "_"
  while CS.LocaleManager.Instance:IsExist(key .. #waiting) do
    table.insert(waiting, text(key .. #waiting))
  end
  local first = waiting[1] or ""
  characters = #first > 2 * utf8.len(first) and 2 or 4
end

local function sendNext()
  local comments = CS.DanmukuManager.Instance
  local lanes = comments.DanmuPoolReady
  local isFree = false
  for i = 0, lanes and #lanes - 1 or -1 do
    lanes[i] = math.max(lanes[i] - characters, 0)
    isFree = isFree or lanes[i] == 0
  end
  if isFree and #waiting > 0 then
    comments:InputDanmu(table.remove(waiting, 1), false)
    comments:ResumeDanmuRoutine()
  end
end

function SetupWindow()
  local function holdOrGoOn()
    CS.CartoonManager.Instance:SetCartoonPauseState()
  end
  window.PressSwitch(hold, holdOrGoOn)
  window.OnKey(sign, CS.Key.Escape, holdOrGoOn)
end

-- The last clip ends in the dark, and the screen stays dark until the town appears. The pause button would
-- do nothing any more, so it hides.
local function leave()
  this.Owner:Child("Corner").Active = false
  this.Owner:Child("Night").Active = true
  cartoon.Leave()
end

function InitWindow()
  show(false)
  -- The comments stop at the end of each clip. This event begins the next one.
  this:RegisterGameEvent("TutorialMervy", function(arguments)
    local clip = arguments[0]:match "^startScene(%d+)$"
    if clip then
      beginComments(clip)
    end
  end)
  this:RepeatInvokeInScaledSeconds(pause, sendNext, -1)
  if not CS.CartoonManager.Instance:PlayCartoon(cartoon.shown, leave, false, true) then
    leave()
  end
end

-- Skipping a clip also ends the pause.
function UpdateWindow()
  local isPaused = CS.Clock.TimeScale == 0
  if isPaused ~= sign.Active then
    show(isPaused)
  end
end

-- Something else may have changed the scene before the last clip, such as a choice that leads to another cartoon.
function UninitWindow()
  local cartoons = CS.CartoonManager.Instance
  -- Nil if the whole game ends or restarts
  if cartoons then
    cartoons:StopCartoon(false)
  end
end
