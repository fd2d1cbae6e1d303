-- Shows letters, and lets the player take what is enclosed.

local window = require "Common/window"
local text = require "Common/text"
local marked = require "Common/marked"
local changes = require "Town/changes"
local goods = require "Town/goods"
local days = require "Town/days"
local send = require "Town/send"

local card = this.Owner:Child("Card")
local letter = card:Child("Page")
local letters = {}
local open

-- Returns a letter's title or content. It is the key of a text with what to fill in, or plain words, such as an answer to this player.
local function words(template, plain)
  return template and text(template.key, table.unpack(template.param)) or plain
end

-- Changes that were sent to the server and don't show in the list yet, so that nothing is taken twice.
local asked = {}

local function isFull(record)
  return #record.attachments > 0 and not record.attachmentsGot
end

-- A button is off as soon as it was pressed: on a slow line, the answer takes seconds.
local function showButtons()
  local function canTake(record)
    return isFull(record) and not asked["attachmentsGot" .. record.id]
  end
  local any = false
  for _, record in ipairs(letters) do
    any = any or canTake(record)
  end
  card:Child("TakeAll"):Get(CS.ImageButton).isEnabled = any
  letter:Child("Take"):Get(CS.ImageButton).isEnabled = open ~= nil and canTake(open)
end

-- Marks letters as read or emptied on the server. "path" is that of the only one, or of the whole list.
local function tellServer(path, records, what)
  local new = {}
  for _, record in ipairs(records) do
    local change = what .. record.id
    new[#new + 1] = not asked[change] and change or nil
    asked[change] = true
  end
  if #new == 0 then
    return
  end
  send(path, "Patch", { __prototype = "ApiMail", [what] = true }, function(reply)
    goods.Receive(reply.resChange)
    CS.DataBindingManager.Instance:HandleRemoteChanged(path, false)
  end, function()
    for _, change in ipairs(new) do
      asked[change] = nil
    end
    if not this:IsNull() then
      showButtons()
    end
    -- Perhaps only the answer was lost, and the player has the gift.
    changes.CatchUp()
  end)
end

-- The seal breaks when the player takes something out. An empty letter has no seal.
local function showSeal(isAnother)
  for _, kind in ipairs { CS.TweenScale, CS.TweenAlpha } do
    local tween = letter:Child("Seal"):Get(kind)
    if isAnother or isFull(open) then
      tween.factor = isFull(open) and 0 or 1
    end
    tween:PlayForward()
    tween.Enabled = not isFull(open)
  end
end

local function showLetter(isAnother)
  local from = open.senderName:match("^lamplighters_(%a+)_name$")
  window.Write(letter:Child("Subject"), words(open.titleEx, open.title))
  -- Players choose their own names, so tags in them must have no effect.
  local sender = text("Letters_From", text(open.senderName)):gsub("<", "&lt;")
  window.Write(letter:Child("From"), "<font color=#9A4A1A>" .. sender .. "</font>&nbsp;&nbsp;&nbsp;" .. days.Since(open.createTime))
  window.Write(letter:Child("Text/Text"), marked(words(open.contentEx, open.content)))
  window.Draw(letter:Child("Stamp/Portrait"), from and "People." .. from or "Interface.icons/lantern", from and 92 or 72)
  letter:Child("Enclosed"):Get(CS.Label).maxWidth = open.attachmentsGot and 900 or 160 -- up to the gifts
  window.Write(letter:Child("Enclosed"), text(open.attachmentsGot and "Letters_Taken" or "Letters_Enclosed"))
  letter:Child("Enclosed").Active = #open.attachments > 0
  showSeal(isAnother)
  letter:Child("Take").Active = isFull(open)
  letter:Child("Gifts").Active = isFull(open)
  letter:Child("Gifts"):Get(CS.Grid).cellWidth = math.min(136, 420 // math.max(1, #open.attachments)) -- up to the button
  window.Fill(letter:Child("Gifts"), "Window/Letters/Enclosed", open.attachments, function(place, gift)
    goods.Show(place, gift.baseRes, 64)
    place:Child("Plate"):Get(CS.SpriteWidget).width = math.max(56, place:Child("Count"):Get(CS.Label).width + 28)
  end)
end

-- Opens a letter, which marks it as read.
local function openLetter(record)
  open = record
  if not record.read then
    tellServer("zvk/mail/" .. record.id, { record }, "read")
  end
end

local function showList()
  window.Fill(card:Child("List/Items"), "Window/Letters/Row", letters, function(row, record)
    row:Child("New").Active = not record.read
    row:Child("Envelope"):Get(CS.SpriteWidget).spriteName = record.read and "letter/envelope-open" or "letter/envelope-new"
    window.Write(row:Child("Text"), words(record.titleEx, record.title))
    window.Write(row:Child("From"), text(record.senderName))
    window.Write(row:Child("Days"), days.Since(record.createTime))
    window.Mark(row, record.id == open.id)
  end, function(record)
    openLetter(record)
    showList()
    showLetter(true)
    showButtons()
    letter:Child("Text"):Get(CS.ScrollView):ResetPosition()
    window.Turn(letter)
  end, "page")
end

-- Shows the letters, the newest first. The open letter stays open even if the list has changed.
local function show(all)
  letters = {}
  for _, record in ipairs(all or {}) do
    -- A later release of the game may lack the texts of an old letter. It still shows until it was read and emptied.
    if not record.read or isFull(record) or not record.titleEx or CS.LocaleManager.Instance:IsExist(record.titleEx.key) then
      table.insert(letters, record)
    end
  end
  table.sort(letters, function(a, b) return a.createTime > b.createTime or (a.createTime == b.createTime and a.id > b.id) end)
  local stays
  for _, record in ipairs(letters) do
    stays = open and record.id == open.id and record or stays
  end
  if stays then
    open = stays
  elseif letters[1] then
    openLetter(letters[1])
  end
  letter.Active = open ~= nil
  card:Child("None").Active = all and not open
  showButtons()
  if open then
    showList()
    showLetter(not stays)
  end
end

function SetupWindow()
  window.Closes(this.Owner)
  window.Press(letter:Child("Take"), function()
    tellServer("zvk/mail/" .. open.id, { open }, "attachmentsGot")
    showButtons()
  end)
  window.Press(card:Child("TakeAll"), function()
    tellServer("zvk/mail", letters, "attachmentsGot")
    showButtons()
  end)
end

function InitWindow()
  window.StartAnew(this.Owner)
  open = nil
  this:BindRemote(this:GameRequest("zvk/mail"), show, true)
end
