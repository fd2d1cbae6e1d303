-- The shop: goods for lamp pennies or sea glass, and lamp pennies for real money.

local window = require "Common/window"
local tables = require "Common/tables"
local text = require "Common/text"
local goods = require "Town/goods"

local shop = 1
local resource = "zvk/Shop/" .. shop .. "/Goods"
local card = this.Owner:Child("Card")

local held = {}

-- The seconds in which a bought item hops into the bag, and the height of the hop.
local hopTime, hopHeight = 0.55, 190
local bag, hopping = card:Child("Bag"), card:Child("Hop/Thing")
local hop

local function startHop(place, good)
  local from = card.Transform:ToLocal(place:Child("Icon").Transform.Position)
  hop = { from = from, to = bag.Transform.LocalPosition, time = 0 }
  window.Draw(hopping, goods.Icon(good), 112)
  hopping.Transform.LocalPosition = from
  hopping.Active = true
end

function UpdateWindow(seconds)
  if not hop then
    return
  end
  hop.time = hop.time + seconds
  local part = math.min(1, hop.time / hopTime)
  local from, to, size = hop.from, hop.to, 1 - 0.55 * part
  hopping.Transform.LocalPosition = CS.Vector3(from.X + (to.X - from.X) * part, from.Y + (to.Y - from.Y) * part + hopHeight * math.sin(math.pi * part), 0)
  hopping.Transform.LocalScale = CS.Vector3(size, size, 1)
  if part == 1 then
    hop = nil
    hopping.Active = false
    bag:Get(CS.TweenScale):Begin()
  end
end

-- The baker, by his id in ActorConfig.
local seller = CS.XlsxDataManager.Data.ActorConfig:Get(1002).SkeletonRes[0]
local tobo

local function sell()
  tobo.Move = "sell"
  this:DelayInvokeInSeconds(2.2, function() tobo.Move = "waiting" end)
end

-- The name of an item, with its number if there are several for the price.
local function name(good)
  return goods.Name(good) .. (good.count > 1 and " × " .. goods.Count(good.count) or "")
end

local function buy(place, offer)
  local prices = {}
  for i, price in ipairs(offer.cost) do
    local item = price.type == goods.Thing and this:GetData("zvk/item/" .. price.id)
    if (item and item.count or held[price.type] or 0) < price.count then
      return window.Hint(text("Shop_NotEnough", goods.Name(price)))
    end
    prices[i] = goods.Price(price)
  end
  local question = text("Ask_Buy", name(offer.good), table.concat(prices, text "Hint_Comma"))
  window.Ask(question, function()
    local bought = { __prototype = "ApiShopTrade", shopId = shop, index = offer.position, info = offer, buyCount = 1 }
    this:GameRequest("zvk/ShopTrade"):Post(bought, function(reply)
      sell()
      startHop(place, offer.good)
      goods.Receive(reply.resChange)
      CS.DataBindingManager.Instance:HandleRemoteChanged(resource, false)
    end, function(refusal)
      -- The shop may have other goods by now.
      if refusal and refusal.notify then
        CS.DataBindingManager.Instance:HandleRemoteChanged(resource, false)
      end
      return false
    end)
  end)
end

local function show(reply)
  window.Fill(card:Child("Goods/Items"), "Window/Shop/Offer", reply and reply.get or {}, function(place, offer)
    local hasLimit, left = offer.buyLimit > 0, offer.buyLimit - offer.buyCountRecord
    local isSold = hasLimit and left < 1
    window.Draw(place:Child("Icon"), goods.Icon(offer.good), 112)
    window.Write(place:Child("Name"), name(offer.good))
    local rest = hasLimit and text(offer.dailyRefresh and "Shop_LeftToday" or "Shop_LeftEver", left) or ""
    window.Write(place:Child("Left"), isSold and text "Shop_SoldOut" or rest)
    local price = offer.cost[1]
    place:Child("Buy/Price"):Get(CS.ResourcePrinter):SetResource(price.type, price.id or 0, price.count)
    place:Child("Buy"):Get(CS.ImageButton).isEnabled = not isSold
    window.Press(place:Child("Buy"), function() buy(place, offer) end)
  end)
end

-- Shows what can be bought for real money. The store sets these prices.
local function showProducts(products)
  window.Fill(card:Child("Products/Items"), "Window/Shop/Product", products or {}, function(place, product)
    local info = tables.PurchaseInfo[product.id]
    local brings = info.purchaseRes[1]
    window.Draw(place:Child("Icon"), info.productPicture, 84)
    window.Write(place:Child("Name"), text(info.productName))
    window.Write(place:Child("Left"), goods.Price(brings))
    window.Write(place:Child("Buy/Text"), product.price)
    window.Press(place:Child("Buy"), function()
      window.Ask(text("Ask_Buy", text(info.productName), product.price), function() this:BroadcastGameEvent("BuyProduct", product.id) end)
    end)
  end)
end

function SetupWindow()
  window.Closes(this.Owner)
  window.Press(bag, function() window.Open "Bag" end)
  tobo = card:Child("Stall/Seller"):Get(CS.SkeletonGenerator):SetSkeleton(CS.ResourceManager.Instance:AcquireAssetObject("Puppets/" .. seller, this))
  tobo.Move = "waiting"
end

function InitWindow()
  window.StartAnew(this.Owner)
  card:Child("ForPennies"):Get(CS.Toggle).value = true
  hop = nil
  hopping.Active = false
  this:BindRemote(this:GameRequest("zvk/baseresource"), function(reply)
    held = goods.ShowPurse(card:Child("Purse"), reply)
  end, true)
  this:BindRemote(this:GameRequest(resource), show, true)
  this:Bind("store/products", showProducts, true)
  -- The store opens only when the server has sent this, which may have failed as the town opened.
  CS.DataBindingManager.Instance:SyncRemote(this:GameRequest("zvk/baseinfo"):SyncInput(false))
end
