-- Everything that windows are made of. The pages are templates; here they learn to do something.

local card = this.Owner:Child("Card")
local pages = card:Child("Pages")

local icons = { "bag", "bell", "bread", "calendar", "coin", "drum", "friends", "gem", "heart", "home", "kite", "lantern",
  "map", "shop", "star", "sword", "trophy" }

-- Puts one of the game's own widgets into this window.
local function Add(template, parent)
  local made = CS.ResourceManager.Instance:InstantiateTemplateAttached(template, CS.Vector3.Zero, CS.Quaternion.Identity, parent.Transform)
  CS.UIWindowHelp.HandleObjectAttached(made)
  return made
end

local function FillLetters()
  local items = pages:Child("Lists/Letters/View/Items")
  for i = 1, 100 do
    local item = Add("Widgets/ListItem", items)
    item:Child("Text"):Get(CS.Label).text = "Letter 信 " .. i
    item:Child("Icon"):Get(CS.SpriteWidget).spriteName = "icons/" .. icons[i % #icons + 1]
    CS.UIWindowHelp.BindButtonEvent(item, function() print("Letter " .. i) end)
  end
end

local function FillIcons(path, count, ...)
  for i = 1, count do
    local item = Add("Widgets/RoundButton", pages:Child(path))
    item:Child("Icon"):Get(CS.SpriteWidget).spriteName = "icons/" .. icons[i % #icons + 1]
    for _, component in ipairs { CS.DragScrollView, ... } do
      item:Add(component)
    end
  end
end

function SetupWindow()
  CS.UIWindowHelp.BindButtonEvent(card:Child("Close"), function()
    CS.UIWindowManager.Instance:RecycleWindow("Gallery")
  end)
  for _, name in ipairs { "Off", "OffBig" } do
    pages:Child("Controls/" .. name):Get(CS.ImageButton).isEnabled = false
  end
  CS.UIWindowHelp.BindButtonEvent(pages:Child("Controls/Go"), function()
    this:BroadcastGameEvent("ShowMessageYesNo", "Shall we?", function(answer) print(answer) end)
  end)
  FillLetters()
  FillIcons("Lists/Bag/Items", 60)
  -- What is clicked comes to the middle.
  FillIcons("Lists/Page/People", 12, CS.CenterOnClick)
end
