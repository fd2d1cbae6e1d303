-- Purchases for real money. The game server is told first and may refuse, the store takes the money, the game server delivers the
-- goods, and only then the store may finish the order. If the game ends in between, the store reports the order again at the next start.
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

local delivery = "zvk/purchasedelevery"

-- Lets the game server deliver an order. It does so only once, however often it is asked.
local function deliver(order)
  local paid = { __prototype = "ApiPurchaseDelevery", productId = order.product, transactionId = order.order, tradeData = order.trade }
  this:GameRequest(delivery):ResetGameWhenFailed(false):Post(paid, function()
    store:Finish(json.encode { order = order.order })
    local product = tables.PurchaseInfo[order.product]
    if not product then
      -- This release no longer has the product, so nobody knows what it has brought.
      return require("Town/changes").CatchUp()
    end
    local received = {}
    for i, resource in ipairs(product.purchaseRes) do
      received[i] = { baseRes = { type = resource.type, id = resource.id, count = resource.count, countDelta = resource.count } }
    end
    goods.Receive(received)
  end, function()
    say "Store_Later"
    return true
  end)
end

-- The server hasn't answered, so nobody knows whether it has delivered.
this:RegisterGameEvent("NetworkErrorNotResetGame", function(arguments)
  if arguments[0].AbsolutePath:find(delivery, 1, true) then
    say "Store_Later"
  end
end)

local function listen(event, handle)
  this:RegisterGameEvent(event, function(arguments) handle(json.decode(arguments[0])) end)
end

-- The store may offer products that this version of the game doesn't know.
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
