-- What players see before everything else: is there anything new, and how far has it come? The scene gives the steps, this
-- script says when each begins.

local window = require "Common/window"
local text = require "Common/text"

local lights = this.Owner:Child("Lights")
local night = this.Owner:Child("Night"):Get(CS.SpriteWidget)
local card = this.Owner:Child("Card")
local progress = card:Child("Progress")
local button = card:Child("Button")

local darkest = 0.72

-- Night falls in so many seconds: the picture before this one shows the town lit.
local dusk = 0.8
local fallen = 0

-- Less than this comes without a question.
local unasked = 2^20

-- Both from 0 to 1: how much has come, and how much of it the town already shows.
local come, shown = 0, 0

local check, download, retry, enter
local pressed

-- Below the text there is the progress, a button, or nothing.
local function ShowBelow(thing)
  progress.Active = thing == progress
  button.Active = thing == button
  card:Child("Text").Transform.LocalPosition = CS.Vector3(0, thing and 56 or 0, 0)
end

-- Asks the player for the next step, which the button names.
local function Ask(question, name, step)
  UpdateText(question)
  window.write(button:Child("Text"), text(name))
  ShowBelow(button)
  pressed = step
end

function UpdateText(words)
  window.write(card:Child("Text"), words)
end

function UpdateProgress(fraction)
  come = fraction
  progress:Get(CS.ProgressBar).value = fraction
end

function ShowProgressBar(visible)
  ShowBelow(visible and progress or nil)
end

function SetPublisherCallback(step)
  check = step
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
  window.press(button, function()
    ShowBelow(nil)
    pressed()
  end)
end

function InitWindow()
  -- The next scene has come, behind the cover of the fade.
  this:RegisterGameEvent("SceneAwake", function()
    window.close("Patch")
  end)
  this:RegisterGameEvent("RecvUpdateNotify", function(arguments)
    local bytes = arguments[0]
    if bytes < unasked then
      download()
    else
      Ask(text("Patch_Offer", CS.GameUtility.ToHumanreadable(bytes)), "Button_Fetch", download)
    end
  end)
  this:RegisterGameEvent("DownLoadResult", function(arguments)
    if arguments[0] == 0 then
      come = 1
      enter()
    else
      Ask(text "Patch_Failed", "Button_Retry", retry)
      -- What fails twice may no longer be what the server has: ask it anew.
      retry = check
    end
  end)
  this:RegisterGameEvent("GamePatchUpdated", function()
    UpdateText(text "Patch_Restart")
  end)
  this:RegisterGameEvent("VersionTooLow", function(arguments)
    local page = arguments[0]
    local function Open()
      CS.Browser.Open(page)
      Ask(text "Patch_TooOld", "Button_GetIt", Open)
    end
    Ask(text "Patch_TooOld", "Button_GetIt", Open)
  end)
  this:RegisterGameEvent("NotifyDownSpeed", function(arguments)
    window.write(progress:Child("Speed"), text("Patch_Speed", arguments[0]))
  end)
end

function UpdateWindow(delta)
  fallen = math.min(1, fallen + delta / dusk)
  shown = math.min(come, shown + delta)
  night.alpha = darkest * fallen * (1 - shown)
  for i = 0, #lights.Children - 1 do
    lights.Children[i]:Get(CS.TextureWidget).alpha = math.max(1 - fallen, math.min(1, shown * #lights.Children - i))
  end
end
