-- Buying for money. The game server hears what is wanted and may refuse it, the store takes the money, the game server hands over
-- the goods, and only then may the store forget the order: what was interrupted on the way comes again with the player's next visit.
--
-- "store/products" in the data table is what the store has, each with "id" and "price". The event "BuyProduct" (id) buys one.

local json = require "quibbet"
local tables = require "Common/tables"
local text = require "Common/text"
local arrival = require "Town/arrival"
local goods = require "Town/goods"

local store

function SetIAPInterface(made)
  store = made
  store:Init()
end

local function wait(waits)
  CS.UIBaseProcess.Instance:SetLockFlag(CS.LockInputFlag.Purchase, waits)
end

local function say(key)
  this:BroadcastGameEvent("ShowMessageOK", text(key))
end

-- However often the server hears of an order, it gives its goods once.
local function deliver(order)
  local paid = { __prototype = "ApiPurchaseDelevery", productId = order.product, transactionId = order.order, tradeData = order.trade }
  this:GameRequest("zvk/purchasedelevery"):ResetGameWhenFailed(false):Post(paid, function()
    store:Finish(json.encode { order = order.order })
    local came = {}
    for i, resource in ipairs(tables.PurchaseInfo[order.product].purchaseRes) do
      came[i] = { baseRes = { type = resource.type, id = resource.id, count = resource.count, countDelta = resource.count } }
    end
    goods.Receive(came)
  end, function()
    say "Store_Later"
    return true
  end)
end

local function listen(event, hear)
  this:RegisterGameEvent(event, function(arguments) hear(json.decode(arguments[0])) end)
end

-- The store may have more than this version of the game knows.
listen("IAPRemoteProduct", function(reply)
  local known = {}
  for _, product in ipairs(reply.products) do
    known[#known + 1] = tables.PurchaseInfo[product.id] and product
  end
  this:SetData("store/products", known)
end)
listen("IAPRemoteProductFailed", function() this:SetData("store/products", {}) end)

listen("IAPPurchase", function(order)
  wait(false)
  deliver(order)
end)

listen("IAPPurchaseFailed", function(refusal)
  wait(false)
  say(refusal.error == "unkept" and "Store_NoRoom" or "Store_Refused")
end)

this:RegisterGameEvent("BuyProduct", function(arguments)
  local wanted = { __prototype = "ApiPurchaseTouchProduct", productId = arguments[0], count = 1 }
  this:GameRequest("zvk/purchasetouch"):Post(wanted, function(reply)
    wait(true)
    store:Purchase(json.encode { product = arguments[0], trade = reply.tradeData })
  end, nil)
end)

arrival(this, function()
  store:SetUserInfo(json.encode { user = this:GetData("accountCache").openId })
  store:RequestRemoteProduct "{}"
  store:Refresh()
end)
