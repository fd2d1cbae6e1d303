-- The six stages of the dusk: who has won which, the way there, and what it brings. Requests belong to the window manager, which outlives every
-- scene: whoever leaves before the server has answered gets the reward all the same.
local goods = require "Town/goods"
local settings = require "Town/settings"
local tables = require "Common/tables"

local stages = { count = 6, records = "zvk/dungeon/chapter/1" }

local manager = CS.UIWindowManager.Instance
local places = { "Map_Quay", "Map_Breakwater" }

function stages.Place(number)
  return places[tables.DungeonReward[number].displayType]
end

-- From the reply of "records".
function stages.IsWon(reply, number)
  local record = reply and reply.recordDungeons and reply.recordDungeons[number]
  return record ~= nil and record.finished
end

-- The stage that has to be won before this one, if it hasn't been.
function stages.Lock(reply, number)
  local before = tables.DungeonReward[number].preDungeonId
  return before > 0 and not stages.IsWon(reply, before) and before or nil
end

-- Things made ready in the bag, one of each kind: { [101] = true }. They stay so, whatever happens, until a fight has ended with them.
function stages.Ready()
  local ready = {}
  for _, id in ipairs((manager:GetData("config/gamePreferences").ready or {})[CS.BrannockManager.Instance:GetOpenId()] or {}) do
    ready[id] = true
  end
  return ready
end

local function keep(ready)
  local ids = {}
  for id in pairs(ready) do
    table.insert(ids, id)
  end
  settings.Change(function(preferences)
    preferences.ready = preferences.ready or {}
    preferences.ready[CS.BrannockManager.Instance:GetOpenId()] = ids
  end)
end

function stages.MakeReady(id)
  local ready = stages.Ready()
  ready[id] = true
  keep(ready)
end

-- Calls go(ready) with those that the player still has.
local function pack(go)
  local ready = stages.Ready()
  if not next(ready) then
    return go(ready)
  end
  manager:GameRequest("zvk/item"):Get(function(things)
    local held = {}
    for _, thing in ipairs(things) do
      held[thing.id] = ready[thing.id]
    end
    go(held)
  end, nil)
end

local function effects(ready)
  local all = { health = 0, light = 0, cards = 0, brisk = 0 }
  for id in pairs(ready) do
    local param = tables.ItemInfo[id].param
    for place, name in ipairs { "health", "light", "cards", "brisk" } do
      all[name] = all[name] + (param[place] or 0)
    end
  end
  return all
end

-- Seats 1 to 3 fight, seat 4 is on call.
local function line()
  local ids, seats = {}, {}
  for _, actor in ipairs(manager:GetData "zvk/actor") do
    ids[actor.uid] = actor.id
  end
  for _, member in ipairs(manager:GetData("zvk/ActorGroup/1").result.members) do
    seats[member.index] = ids[member.actorUid]
  end
  return seats
end

-- Off to the fight, with cards or with the pad. failed(), if given, hears that the server won't have it; the player is told in any case.
function stages.Go(number, withPad, failed)
  pack(function(ready)
    local used = {}
    for id in pairs(ready) do
      used[tostring(id)] = 1
    end
    manager:GameRequest("zvk/dungeon"):Post({ __prototype = "ApiDungeon", dungeonId = number, selectActorGroupId = 1, reduceInfo = used }, function(reply)
      manager:SetData("FightInitInfo", {
        run = reply.dungeonUid, stage = number, pad = withPad, line = line(), ready = effects(ready),
      })
      CS.GameGlobal.Instance:LoadGameLevel(tostring(number))
    end, failed and function()
      failed()
      return false
    end)
  end)
end

-- What the server calls the fight that goes on; nil for one that it knows nothing of.
function stages.Run()
  return (manager:GetData "FightInitInfo" or {}).run
end

-- The same fight once more, or home.
function stages.Again()
  if stages.Run() then
    local last = manager:GetData "FightInitInfo"
    stages.Go(last.stage, last.pad, function() CS.FightBase.Instance:LeaveGameLua "SceneCity" end)
  else
    CS.GameGlobal.Instance:LoadGameLevel(CS.GameLoading.Instance.StageName)
  end
end

-- Leaves the fight that goes on: for the server it never began.
function stages.Leave()
  local run = stages.Run()
  if run then
    manager:GameRequest("zvk/dungeon/" .. run):SyncInput(false):ResetGameWhenFailed(false):Delete(nil, nil)
  end
end

-- Seconds until a result that nobody has answered is told again.
local patience = 10

-- Results that no server has answered yet, { ["7"] = true } for a fight that was won: they outlive the game, whatever ends it.
local function change(f)
  settings.Change(function(preferences)
    local id = CS.BrannockManager.Instance:GetOpenId()
    preferences.results[id] = preferences.results[id] or {}
    f(preferences.results[id])
  end)
end

-- Those that a server has been told of since the game began.
local reported = {}

-- Tells the server how a fight ended until it answers, wherever the player has gone meanwhile; settled(balance) hears once what came of it. Gives a
-- function that asks again at once.
local function report(run, won, settled)
  local isOver, ask = false
  reported[run] = true
  local function forget()
    change(function(results) results[run] = nil end)
  end
  local function send(path, verb, body, go)
    local request, isAnswered = manager:GameRequest("zvk/dungeon/" .. run .. path):SyncInput(false):ResetGameWhenFailed(false), false
    function ask()
      request[verb](request, body, function(reply)
        if not isAnswered then
          isAnswered = true
          go(reply)
        end
      end, function(refusal)
        -- A server that fails for a moment is asked again. A refusal with a reason ends it, and the player is told.
        local isTold = refusal and (refusal.kick or refusal.notify)
        isOver = isOver or isTold
        -- After a kick the result is kept: the player signs in again, and then it is told once more.
        if refusal and refusal.notify then
          forget()
        end
        return not isTold
      end)
    end
    ask()
  end
  send("/active", "Patch", { __prototype = "ApiDungeonActive", request = { winTeam = won and 1 or 2 } }, function()
    send("/balance", "Post", nil, function(reply)
      isOver = true
      forget()
      goods.Mirror(reply.balanceInfo.resChange)
      manager:SetData(stages.records, reply.chapterInfo[1])
      CS.DataBindingManager.Instance:HandleRemoteChanged("zvk/baseinfo", false)
      settled(reply.balanceInfo)
    end)
  end)
  local function insist()
    if not isOver then
      ask()
      manager:DelayInvokeInSeconds(patience, insist)
    end
  end
  manager:DelayInvokeInSeconds(patience, insist)
  return function() ask() end
end

-- The fight that goes on has ended. What was made ready for it is used up.
function stages.Settle(won, settled)
  keep {}
  local run = tostring(stages.Run())
  change(function(results) results[run] = won end)
  return report(run, won, settled)
end

-- What the last visit has left over, because the game ended too soon.
function stages.SettleOld()
  for run, won in pairs(manager:GetData("config/gamePreferences").results[CS.BrannockManager.Instance:GetOpenId()] or {}) do
    if not reported[run] then
      report(run, won, function(balance) goods.Tell(balance.resChange) end)
    end
  end
end

return stages
