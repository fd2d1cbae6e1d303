-- A page of the gallery: numbers that count up, a bar that fills several times, and tabs with a callback.

local window = require "Common/window"

local page = this.Owner
local goods = {
  Bread = { "icons/bread", "Still warm." },
  Kite = { "icons/kite", "Goes where the wind wants, mostly." },
  Bell = { "icons/bell", "Rings by itself. Nobody asks why." },
}

local function show(tab)
  local icon, words = table.unpack(goods[tab.Name])
  page:Child("Row/Icon"):Get(CS.SpriteWidget).spriteName = icon
  window.Write(page:Child("Row/Text"), words)
end

function Create()
  local tabs = page:Child("Tabs"):Get(CS.UIToggleGroup)
  tabs:Init(show)
  show(tabs.m_toggles[tabs.value].Owner)
  window.Press(page:Child("Again"), function()
    page:Child("Coins/Count"):Get(CS.UINumberInc):BeginNumberInc(0, math.random(100, 99999))
    page:Child("Bar/Fill"):Get(CS.TweenFillAmountUnlimited):Begin()
  end)
end
