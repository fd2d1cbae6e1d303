-- What players see before everything else: is there anything new, and how far has it come? The scene gives the steps, this
-- script says when each begins. The town lies in the dark and lights up once; then it stays lit until the next picture.

local window = require "Common/window"
local text = require "Common/text"

local lights = this.Owner:Child("Lights")
local night = this.Owner:Child("Night"):Get(CS.SpriteWidget)
local card = this.Owner:Child("Card")
local progress = card:Child("Progress")
local button = card:Child("Button")

local darkest = 0.72

-- All lamps go on in so many seconds, if nothing keeps them. The first ones do while the harbour is asked for news.
local lighting, asking = 0.2, 0.6

-- Less than this comes without a question.
local unasked = 2^20

-- What patches need on the disk, by their size as they come: themselves, and what lies in them.
local unpacked, offered = 3, 0

-- Both from 0 to 1: how much has come, and how much of it the town already shows.
local come, shown = 0, 0
if CS.GameGlobal.Instance.HasStartedOver then
  come, shown = 1, 1
  card.Active = false -- until there is something to say after all
end

local isDone = false
local check, download, retry, enter
local pressed

-- Below the text there is the progress, a button, or nothing.
local function showBelow(thing)
  card.Active = card.Active or thing ~= nil
  progress.Active = thing == progress
  button.Active = thing == button
  card:Child("Text").Transform.LocalPosition = CS.Vector3(0, thing and 56 or 0, 0)
end

-- Asks the player for the next step, which the button names.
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
  come = math.max(come, asking + (1 - asking) * fraction)
  progress:Get(CS.ProgressBar).value = fraction
end

function ShowProgressBar(visible)
  showBelow(visible and progress or nil)
end

function SetPublisherCallback(step)
  check = step
  come = math.max(come, asking)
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
  -- A [Localize] would write it again whenever the card comes back, over what stands there by then.
  UpdateText(text "ScenePatch_CheckPatchInfo")
  window.Press(button, function()
    showBelow(nil)
    pressed()
  end)
end

function InitWindow()
  -- The next scene has come, behind the cover of the fade.
  this:RegisterGameEvent("SceneAwake", function()
    window.Close("Patch")
  end)
  this:RegisterGameEvent("RecvUpdateNotify", function(arguments)
    offered = arguments[0]
    if offered < unasked then
      download()
    else
      ask(text("Patch_Offer", CS.GameUtility.ToHumanreadable(offered)), "Button_Fetch", download)
    end
  end)
  this:RegisterGameEvent("DownLoadResult", function(arguments)
    if arguments[0] == 0 then
      come, isDone = 1, true
    else
      local room = math.max(unasked, unpacked * offered)
      local fits = CS.ResourceManager.Instance:HasRoomFor(room)
      ask(fits and text "Patch_Failed" or text("Patch_NoRoom", CS.GameUtility.ToHumanreadable(room)), "Button_Retry", retry)
      -- What fails twice may no longer be what the server has: ask it anew.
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
  shown = math.min(come, shown + delta / lighting)
  night.alpha = darkest * (1 - shown)
  for i = 0, #lights.Children - 1 do
    lights.Children[i]:Get(CS.TextureWidget).alpha = math.max(0, math.min(1, shown * #lights.Children - i))
  end
  if isDone and shown == 1 then
    -- One frame after the card has gone: the lit town stays until the next picture.
    if card.Active then
      card.Active = false
    else
      isDone = false
      enter()
    end
  end
end
