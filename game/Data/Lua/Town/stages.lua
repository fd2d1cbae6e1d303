-- The six stages of the game: which of them are won, how a fight begins, and its reward. Requests are sent by the
-- window manager, which outlives every scene: a player who leaves before the server has answered still gets the reward.
local goods = require "Town/goods"
local people = require "Town/people"
local settings = require "Town/settings"
local tables = require "Common/tables"

local stages = { count = 6, records = "zvk/dungeon/chapter/1" }

local manager = CS.UIWindowManager.Instance
local places = { "Map_Quay", "Map_Breakwater" }

function stages.Place(number)
  return places[tables.DungeonReward[number].displayType]
end

-- Whether a stage is won. "reply" is what the server answers at stages.records.
function stages.IsWon(reply, number)
  local record = reply and reply.recordDungeons and reply.recordDungeons[number]
  return record ~= nil and record.finished
end

-- Returns the stage that has to be won before this one, or nil if that is done.
function stages.Lock(reply, number)
  local before = tables.DungeonReward[number].preDungeonId
  return before > 0 and not stages.IsWon(reply, before) and before or nil
end

-- Returns the items that the player has prepared for a fight, at most one of each: { [101] = true }. They stay prepared
-- until a fight with them has ended. Items that only another release of the game has are left out.
function stages.Ready()
  local ready = {}
  for _, id in ipairs((manager:GetData("config/gamePreferences").ready or {})[CS.BrannockManager.Instance:GetOpenId()] or {}) do
    ready[id] = tables.ItemInfo[id] and true
  end
  return ready
end

local function idsOf(ready)
  local ids = {}
  for id in pairs(ready) do
    table.insert(ids, id)
  end
  return ids
end

local function keep(ready)
  settings.Change(function(preferences)
    preferences.ready = preferences.ready or {}
    preferences.ready[CS.BrannockManager.Instance:GetOpenId()] = idsOf(ready)
  end)
end

function stages.MakeReady(id)
  local ready = stages.Ready()
  ready[id] = true
  keep(ready)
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

-- Calls go(ready) with the prepared items that the player still owns. There are no cards in a fight with the pad, so what only brings cards
-- stays in the bag for another fight.
local function pack(withPad, go)
  local ready = stages.Ready()
  if not next(ready) then
    return go(ready)
  end
  -- Requests only these: with all items, the answer could be the first of several pages.
  local ids = idsOf(ready)
  manager:GameRequest("zvk/item"):Query("uids", table.concat(ids, ",")):SetPageSize(#ids):Get(function(things)
    local held = {}
    for _, thing in ipairs(things) do
      local brings = ready[thing.id] and effects { [thing.id] = true }
      if brings and (not withPad or brings.health + brings.light + brings.brisk > 0) then
        held[thing.id] = true
      end
    end
    go(held)
  end, nil)
end

-- Returns who has which seat, as a list of { index =, actorUid = }. A new player may not have a line-up yet.
function stages.Members()
  local group = manager:GetData("zvk/ActorGroup/1").result
  return group and group.members or {}
end

-- Returns who is in the line-up: the first three fight, the fourth is on call. False if the server knows nobody: then the line of a new
-- player fights.
local function line()
  local free, seats, all = {}, {}, {}
  for _, actor in ipairs(manager:GetData "zvk/actor") do
    free[actor.uid] = people.Face(actor.id) and actor.id
  end
  for _, member in ipairs(stages.Members()) do
    seats[member.index], free[member.actorUid] = free[member.actorUid], nil
  end
  -- A seat is empty if only another release of the game has the person on it. Somebody without a seat takes it; if there is
  -- nobody, the others move up.
  for seat = 1, 4 do
    local uid = not seats[seat] and next(free)
    if uid then
      seats[seat], free[uid] = free[uid], nil
    end
    all[#all + 1] = seats[seat]
  end
  return all[1] and all
end

-- Calls go() when the player's actors and the line-up are there. If the server has failed to send them, they are requested again.
local function withLine(go)
  for _, name in ipairs { "zvk/actor", "zvk/ActorGroup/1" } do
    if not manager:GetData(name) then
      return manager:GameRequest(name):Get(function(reply)
        if reply then
          manager:SetData(name, reply)
          withLine(go)
        end
      end, nil)
    end
  end
  go()
end

-- Begins a fight, with cards or with the pad. failed(), if given, is called if the server
-- refuses. The player is told in any case.
function stages.Go(number, withPad, failed)
  local function enter(ready)
    local used = {}
    for id in pairs(ready) do
      used[tostring(id)] = 1
    end
    manager:GameRequest("zvk/dungeon"):Post({ __prototype = "ApiDungeon", dungeonId = number, selectActorGroupId = 1, reduceInfo = used }, function(reply)
      manager:SetData("FightInitInfo", {
        run = reply.dungeonUid, stage = number, pad = withPad, line = line(), ready = effects(ready), taken = ready,
      })
      CS.GameGlobal.Instance:LoadGameLevel(tostring(number))
    end, failed and function()
      failed()
      return false
    end)
  end
  withLine(function() pack(withPad, enter) end)
end

-- Returns the server's id for the current fight; nil if the server doesn't know it.
function stages.Run()
  return (manager:GetData "FightInitInfo" or {}).run
end

-- Begins the same fight again. If the server refuses, it goes back to the town.
function stages.Again()
  if stages.Run() then
    local last = manager:GetData "FightInitInfo"
    stages.Go(last.stage, last.pad, function() CS.FightBase.Instance:LeaveGameLua "SceneCity" end)
  else
    CS.GameGlobal.Instance:LoadGameLevel(CS.GameLoading.Instance.StageName)
  end
end

-- Cancels the current fight: for the server it has never begun.
function stages.Leave()
  local run = stages.Run()
  if run then
    manager:GameRequest("zvk/dungeon/" .. run):SyncInput(false):ResetGameWhenFailed(false):Delete(nil, nil)
  end
end

-- Seconds until a result is sent again if the server hasn't answered.
local retrySeconds = 10

-- Changes the saved results of fights that no server has confirmed yet, such as { ["7"] = true } for a fight that was
-- won. They are saved because the game may end before the server answers.
local function changeResults(f)
  settings.Change(function(preferences)
    local id = CS.BrannockManager.Instance:GetOpenId()
    preferences.results[id] = preferences.results[id] or {}
    f(preferences.results[id])
  end)
end

-- The fights whose results were sent since the game began.
local reported = {}

-- Sends the result of a fight until the server has answered, wherever the player is by then. settled(balance) is then
-- called once with the reward.
local function report(run, won, settled)
  reported[run] = true
  local function forget()
    changeResults(function(results) results[run] = nil end)
  end
  local function send(path, verb, body, go)
    local request = manager:GameRequest("zvk/dungeon/" .. run .. path):SyncInput(false):ResetGameWhenFailed(false)
    local isOver = false
    local function ask()
      if isOver then
        return
      end
      request[verb](request, body, function(reply)
        if not isOver then
          isOver = true
          go(reply)
        end
      end, function(refusal)
        -- If the server fails for a moment, the request is repeated. A refusal with a reason ends it, and the player is told.
        local isTold = refusal and (refusal.kick or refusal.notify)
        isOver = isOver or isTold
        -- After a kick the result stays saved. It is sent again once the player has signed in.
        if refusal and refusal.notify then
          forget()
        end
        return not isTold
      end)
      manager:DelayInvokeInSeconds(retrySeconds, ask)
    end
    ask()
  end
  send("/active", "Patch", { __prototype = "ApiDungeonActive", request = { winTeam = won and 1 or 2 } }, function()
    send("/balance", "Post", nil, function(reply)
      forget()
      goods.Mirror(reply.balanceInfo.resChange)
      manager:SetData(stages.records, reply.chapterInfo[1])
      CS.DataBindingManager.Instance:HandleRemoteChanged("zvk/baseinfo", false)
      settled(reply.balanceInfo)
    end)
  end)
end

-- Saves the result of the current fight as soon as it is decided: players may close the game before the result card opens. The items
-- that were taken along are used up.
function stages.Decide(won)
  local run = stages.Run()
  if not run then
    return
  end
  local ready = stages.Ready()
  for id in pairs(manager:GetData("FightInitInfo").taken) do
    ready[id] = nil
  end
  keep(ready)
  changeResults(function(results) results[tostring(run)] = won end)
end

-- Sends the result of the current fight.
function stages.Settle(won, settled)
  report(tostring(stages.Run()), won, settled)
end

-- Sends results that are left over from the last visit, because the game has ended too soon.
function stages.SettleOld()
  for run, won in pairs(manager:GetData("config/gamePreferences").results[CS.BrannockManager.Instance:GetOpenId()] or {}) do
    if not reported[run] then
      report(run, won, function(balance) goods.Tell(balance.resChange) end)
    end
  end
end

return stages
