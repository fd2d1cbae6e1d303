-- Shows how a fight has ended, and its reward.

local goods = require "Town/goods"
local motion = require "Common/motion"
local names = require "Fight/Hud/names"
local routine = require "Common/routine"
local sound = require "Common/sound"
local stages = require "Town/stages"
local text = require "Common/text"
local window = require "Common/window"

local card = this.Owner:Child("Card")
local won, lost, waiting = card:Child("Won"), card:Child("Lost"), card:Child("Waiting")

-- Seconds without an answer of the server until the window says so.
local waitingDelay = 0.7

local answered, main
local shown -- counts the results, because an answer may come when the next result already shows

local function answer(word)
  CS.SoundManager.Instance:StopCurrentMusic()
  window.Close "FightResult"
  answered(word)
end

-- Makes one button the main one: it has the colour of embers, and Enter presses it.
local function offer(name)
  main = name
  for _, button in ipairs { "Again", "Town" } do
    local look = button == name and "buttons/primary-" or "buttons/secondary-"
    local place = this.Owner:Child(button)
    local image = place:Get(CS.ImageButton)
    image.normalSprite, image.hoverSprite, image.pressedSprite = look .. "normal", look .. "hover", look .. "pressed"
    place:Get(CS.SpriteWidget).spriteName = look .. "normal"
  end
end

local function showLevel(level, experience)
  local whole = 100 * level
  window.Write(won:Child("Level"), text("Map_Level", level))
  window.Write(won:Child("Experience"), goods.Count(experience) .. " / " .. goods.Count(whole))
  won:Child("Bar"):Get(CS.ProgressBar).value = experience / whole
end

-- Shows the rewards one after the other, each with its sound.
local function showRewards(balance)
  waiting.Active, won.Active = false, true
  won:Child("FirstTime").Active = balance.firstFinish
  local came, experience = {}, 0
  -- The reply only names the player's experience if the stage has given some.
  for _, held in ipairs((this:GetData "zvk/baseresource" or {}).result or {}) do
    experience = held.type == goods.Experience and held.count or experience
  end
  for _, change in ipairs(balance.resChange) do
    if change.baseRes.countDelta > 0 then
      table.insert(came, change.baseRes)
    end
    if change.baseRes.type == goods.Experience then
      experience = change.baseRes.count
    end
  end
  showLevel(balance.playerLevel, experience)
  local rewards = won:Child("Rewards")
  window.Fill(rewards, "Window/FightResult/Reward", came, function(place, reward)
    window.Draw(place:Child("Icon"), goods.Icon(reward), 66)
    window.Write(place:Child("Count"), goods.Count(reward.countDelta))
    place.Transform.LocalScale = CS.Vector3(0, 0, 1)
  end)
  routine.Start(this, function(wait)
    for i = 1, #came do
      motion.Grow(rewards.Children[i - 1], 1, 0.15, { always = true })
      sound "coin"
      wait(0.15)
    end
    if balance.playerLevel > balance.playerLevelBeforeBalance then
      sound "level-up"
      window.Hint(text("Hint_LevelUp", balance.playerLevel))
    end
  end)
end

local function settle(isWon)
  local number = shown
  stages.Settle(isWon, function(balance)
    if this:IsNull() or not this.Owner.Active or number ~= shown then
      goods.Tell(balance.resChange)
    elseif isWon then
      showRewards(balance)
    end
  end)
  if isWon then
    this:DelayInvokeInSeconds(waitingDelay, function() waiting.Active = not won.Active end)
  end
end

function SetupWindow()
  window.Press(this.Owner:Child("Again"), function() answer "Again" end)
  window.PressOrBack(this.Owner:Child("Town"), function() answer "Town" end)
  window.OnKey(card, CS.Key.Enter, function() answer(main) end)
end

-- Shows who has beaten the player, or that the time was up.
local function showReason(reason)
  local foe = reason ~= "clock" and reason and reason.foe
  lost:Child("Ring"):Get(CS.SpriteWidget).spriteName = foe and "face-" .. foe.kind.name or "lamp-dark"
  window.Write(lost:Child("Reason"), foe and text("Fight_Felled", names.Of(foe), names.Skill(reason.skill)) or text "Fight_TimeUp")
end

-- "reason" is why the fight was lost: { foe =, skill = }, or "clock". callback is called with "Again" or "Town".
function Show(isWon, reason, callback)
  answered, shown = callback, (shown or 0) + 1
  window.Write(card:Child("Title"), text(isWon and "Fight_Won" or "Fight_Lost"))
  window.Write(card:Child("Stage"), text("stages_" .. CS.GameLoading.Instance.StageName .. "_name"))
  this.Owner:Child("Ornament"):Get(CS.SpriteWidget).spriteName = isWon and "result-won" or "result-lost"
  won.Active, waiting.Active, lost.Active = false, false, not isWon
  card:Child("Practice").Active = isWon and not stages.Run()
  offer(isWon and "Town" or "Again")
  CS.EventCamera.selectedObject = this.Owner:Child(main)
  CS.SoundManager.Instance:PlayMusicOnce(isWon and "win" or "lose")
  if not isWon then
    showReason(reason)
  end
  if stages.Run() then
    settle(isWon)
  end
end
