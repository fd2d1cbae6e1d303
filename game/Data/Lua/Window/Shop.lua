-- What the town sells, for lamp pennies or sea glass, and lamp pennies for money.

local window = require "Common/window"
local tables = require "Common/tables"
local text = require "Common/text"
local goods = require "Town/goods"

local shop = 1
local resource = "zvk/Shop/" .. shop .. "/Goods"
local card = this.Owner:Child("Card")

local held = {}

-- The baker.
local seller = CS.XlsxDataManager.Data.ActorConfig:Get(1002).SkeletonRes[0]
local tobo

local function Sell()
  tobo.Move = "sell"
  this:DelayInvokeInSeconds(2.2, function() tobo.Move = "waiting" end)
end

local function Buy(offer)
  local price = offer.cost[1]
  if (held[price.type] or 0) < price.count then
    return window.hint(text("Shop_NotEnough", goods.Name(price)))
  end
  local question = text("Ask_Buy", goods.Name(offer.good), goods.Count(price.count) .. " " .. goods.Name(price))
  this:BroadcastGameEvent("ShowMessageYesNo", question, function(answer)
    if answer ~= "YES" then
      return
    end
    local bought = { __prototype = "ApiShopTrade", shopId = shop, index = offer.position, buyCount = 1 }
    this:GameRequest("zvk/ShopTrade"):Post(bought, function(reply)
      Sell()
      goods.Receive(reply.resChange)
      CS.DataBindingManager.Instance:HandleRemoteChanged(resource, false)
    end, nil)
  end)
end

local function Show(reply)
  window.fill(card:Child("Goods/Items"), "Window/Shop/Offer", reply and reply.get or {}, function(place, offer)
    local left = offer.buyLimit - offer.buyCountRecord
    window.draw(place:Child("Icon"), goods.Icon(offer.good), 112)
    window.write(place:Child("Name"), goods.Name(offer.good) .. (offer.good.count > 1 and " × " .. offer.good.count or ""))
    window.write(place:Child("Left"), left == 0 and text "Shop_SoldOut" or text(offer.dailyRefresh and "Shop_LeftToday" or "Shop_LeftEver", left))
    local price = offer.cost[1]
    place:Child("Buy/Price"):Get(CS.ResourcePrinter):SetResource(price.type, price.id or 0, price.count)
    place:Child("Buy"):Get(CS.ImageButton).isEnabled = left > 0
    window.pressAnew(place:Child("Buy"), function() Buy(offer) end)
  end)
end

-- For money the store asks its own price.
local function ShowProducts(products)
  window.fill(card:Child("Products/Items"), "Window/Shop/Product", products or {}, function(place, product)
    local info = tables.PurchaseInfo[product.id]
    local brings = info.purchaseRes[1]
    window.draw(place:Child("Icon"), info.productPicture, 84)
    window.write(place:Child("Name"), text(info.productName))
    window.write(place:Child("Left"), goods.Count(brings.count) .. " " .. goods.Name(brings))
    window.write(place:Child("Buy/Text"), product.price)
    window.pressAnew(place:Child("Buy"), function()
      this:BroadcastGameEvent("ShowMessageYesNo", text("Ask_Buy", text(info.productName), product.price), function(answer)
        if answer == "YES" then
          this:BroadcastGameEvent("BuyProduct", product.id)
        end
      end)
    end)
  end)
end

function SetupWindow()
  window.closes(this.Owner)
  tobo = card:Child("Stall/Seller"):Get(CS.SkeletonGenerator):SetSkeleton(CS.ResourceManager.Instance:AcquireAssetObject("Puppets/" .. seller, this))
  tobo.Move = "waiting"
end

function InitWindow()
  this:BindRemote(this:GameRequest("zvk/baseresource"), function(reply)
    held = goods.ShowPurse(card:Child("Purse"), reply)
  end, true)
  this:BindRemote(this:GameRequest(resource), Show, true)
  this:Bind("store/products", ShowProducts, true)
end
