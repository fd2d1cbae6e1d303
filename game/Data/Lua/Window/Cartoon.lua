-- Starts the cartoon, lets the town's comments fly over it, and goes to the town afterwards. The clips bring their own buttons; the
-- one here holds everything still.

local window = require "Common/window"
local text = require "Common/text"
local cartoon = require "Town/cartoon"

local hold = this.Owner:Child("Corner/Pause")
local sign = this.Owner:Child("Paused")

local function show(stands)
  sign.Active = stands
  hold:Child("Icon"):Get(CS.SpriteWidget).spriteName = stands and "icons/play" or "icons/pause"
end

-- A comment flies off every so many seconds, and lanes get free by so many letters meanwhile: Chinese ones are twice as wide.
local pause = 1.2
local letters = 4

local waiting = {}

local function begin(clip)
  local comments = CS.DanmukuManager.Instance
  local view = CS.World.Find "Danmu"
  view:Get(CS.UIDanmuku):Execute()
  comments:InitDanmuPool(view)
  comments:StartDanmuRoutine()
  waiting = {}
  local key = "cartoons_" .. cartoon.FirstEvening .. "_comments_" .. clip .. "_"
  while CS.LocaleManager.Instance:IsExist(key .. #waiting) do
    table.insert(waiting, text(key .. #waiting))
  end
  local first = waiting[1] or ""
  letters = #first > 2 * utf8.len(first) and 2 or 4
end

local function sendNext()
  local comments = CS.DanmukuManager.Instance
  local lanes = comments.DanmuPoolReady
  local isFree = false
  for i = 0, lanes and #lanes - 1 or -1 do
    lanes[i] = math.max(lanes[i] - letters, 0)
    isFree = isFree or lanes[i] == 0
  end
  if isFree and #waiting > 0 then
    comments:InputDanmu(table.remove(waiting, 1), false)
    comments:ResumeDanmuRoutine()
  end
end

function SetupWindow()
  window.Press(hold, function()
    CS.CartoonManager.Instance:SetCartoonPauseState()
  end)
end

-- The last clip ends in the dark, and there it stays until the town has come: without a button that does nothing any more.
local function leave()
  this.Owner:Child("Corner").Active = false
  this.Owner:Child("Night").Active = true
  cartoon.Leave()
end

function InitWindow()
  show(false)
  -- Comments end with each clip, and the next one begins with this.
  this:RegisterGameEvent("TutorialMervy", function(arguments)
    local clip = arguments[0]:match "^startScene(%d+)$"
    if clip then
      begin(clip)
    end
  end)
  this:RepeatInvokeInScaledSeconds(pause, sendNext, -1)
  if not CS.CartoonManager.Instance:PlayCartoon(cartoon.FirstEvening, leave, false, true) then
    leave()
  end
end

-- A skipped clip lets the time go on, too.
function UpdateWindow()
  local stands = CS.Clock.TimeScale == 0
  if stands ~= sign.Active then
    show(stands)
  end
end
