-- The first window that players see: it looks for patches and shows their progress. The scene provides the steps as callbacks,
-- and this script calls each at the right moment. The town is dark, lights up once, and stays lit until the next scene appears.

local window = require "Common/window"
local text = require "Common/text"

local lights = this.Owner:Child("Lights")
local night = this.Owner:Child("Night"):Get(CS.SpriteWidget)
local card = this.Owner:Child("Card")
local progress = card:Child("Progress")
local button = card:Child("Button")

local darkest = 0.72

-- Seconds in which all lamps light up, if nothing delays them; and the share of them that is lit
-- while the game looks for patches.
local lighting, asking = 0.2, 0.6

-- Patches smaller than this, in bytes, are downloaded without asking.
local silentSize = 2^20

-- The disk space that patches need, as a multiple of their download size; and the size that the server offers.
local spaceFactor, offered = 3, 0

-- From 0 to 1: the real progress, and how much of it the lamps show already.
local progressed, shown = 0, 0
if CS.GameGlobal.Instance.HasStartedOver then
  progressed, shown = 1, 1
  card.Active = false -- hidden until there is something to say
end

local isDone = false
local check, download, retry, enter
local pressed

-- Shows the progress, the button, or nothing below the text.
local function showBelow(thing)
  card.Active = card.Active or thing ~= nil
  progress.Active = thing == progress
  button.Active = thing == button
  card:Child("Text").Transform.LocalPosition = CS.Vector3(0, thing and 56 or 0, 0)
end

-- Asks the player to begin the next step, with this name on the button.
local function ask(question, name, step)
  UpdateText(question)
  window.Write(button:Child("Text"), text(name))
  showBelow(button)
  pressed = step
end

function UpdateText(words)
  window.Write(card:Child("Text"), words)
end

function UpdateProgress(fraction)
  progressed = math.max(progressed, asking + (1 - asking) * fraction)
  progress:Get(CS.ProgressBar).value = fraction
end

function ShowProgressBar(visible)
  showBelow(visible and progress or nil)
end

function SetPublisherCallback(step)
  check = step
  progressed = math.max(progressed, asking)
  check()
end

function SetStartDowner(step)
  download = step
end

function SetReTryDown(step)
  retry = step
end

function SetEnterGame(step)
  enter = step
end

function SetupWindow()
  -- Not by a [Localize] in the template: that would write it again whenever the card is activated, over a later text.
  UpdateText(text "ScenePatch_CheckPatchInfo")
  window.Press(button, function()
    showBelow(nil)
    pressed()
  end)
end

function InitWindow()
  -- On a slow line, those who have just signed out also read what the game is waiting for.
  local silence = this:DelayInvokeInSeconds(1, function() card.Active = true end)
  -- The next scene has loaded, while the fade covers the screen.
  this:RegisterGameEvent("SceneAwake", function()
    window.Close("Patch")
  end)
  this:RegisterGameEvent("RecvUpdateNotify", function(arguments)
    offered = arguments[0]
    if offered < silentSize then
      download()
    else
      ask(text("Patch_Offer", CS.GameUtility.ToHumanreadable(offered)), "Button_Fetch", download)
    end
  end)
  this:RegisterGameEvent("DownLoadResult", function(arguments)
    if arguments[0] == 0 then
      this:StopRoutine(silence)
      progressed, isDone = 1, true
    else
      local room = math.max(silentSize, spaceFactor * offered)
      local fits = CS.ResourceManager.Instance:HasRoomFor(room)
      ask(fits and text "Patch_Failed" or text("Patch_NoRoom", CS.GameUtility.ToHumanreadable(room)), "Button_Retry", retry)
      -- If it fails again, the server may have other patches by now: look for them again.
      retry = check
    end
  end)
  this:RegisterGameEvent("GamePatchUpdated", function()
    UpdateText(text "Patch_Restart")
  end)
  this:RegisterGameEvent("VersionTooLow", function(arguments)
    local page = arguments[0]
    local function open()
      CS.Browser.Open(page)
      ask(text "Patch_TooOld", "Button_GetIt", open)
    end
    ask(text "Patch_TooOld", "Button_GetIt", open)
  end)
  this:RegisterGameEvent("NotifyDownSpeed", function(arguments)
    window.Write(progress:Child("Speed"), text("Patch_Speed", arguments[0]))
  end)
end

function UpdateWindow(delta)
  shown = math.min(progressed, shown + delta / lighting)
  night.alpha = darkest * (1 - shown)
  for i = 0, #lights.Children - 1 do
    lights.Children[i]:Get(CS.TextureWidget).alpha = math.max(0, math.min(1, shown * #lights.Children - i))
  end
  if isDone and shown == 1 then
    -- Goes on one frame after the card was hidden, because the last picture stays on the screen until the next scene appears.
    if card.Active then
      card.Active = false
    else
      isDone = false
      enter()
    end
  end
end
