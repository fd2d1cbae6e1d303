-- Letters to read, and what is enclosed in them to take.

local window = require "Common/window"
local text = require "Common/text"
local plain = require "Common/plain"
local goods = require "Town/goods"
local days = require "Town/days"

local card = this.Owner:Child("Card")
local letter = card:Child("Page")
local open

local function Change(record, what)
  local request = this:GameRequest("zvk/mail/" .. record.id):SyncInput(false)
  request:Patch({ __prototype = "ApiMail", [what] = true }, function(reply)
    goods.Receive(reply.resChange)
    CS.DataBindingManager.Instance:HandleRemoteChanged("zvk/mail/" .. record.id, false)
  end, nil)
end

local function ShowLetter()
  window.write(letter:Child("Subject"), text(open.titleEx.key))
  window.write(letter:Child("From"), text("Letters_From", text(open.senderName)) .. " · " .. days.Since(open.createTime))
  window.write(letter:Child("Text/Text"), plain(text(open.contentEx.key)))
  window.write(letter:Child("Enclosed"), text(open.attachmentsGot and "Letters_Taken" or "Letters_Enclosed"))
  letter:Child("Take").Active = not open.attachmentsGot
  letter:Child("Gifts").Active = not open.attachmentsGot
  window.fill(letter:Child("Gifts"), "Widgets/Gift", open.attachments, function(place, gift)
    goods.Show(place, gift.baseRes)
  end)
end

-- A letter that lies open has been read.
local function Open(record)
  open = record
  if not record.read then
    Change(record, "read")
  end
end

local function ShowList(letters)
  window.fill(card:Child("List/View/Items"), "Window/Letters/Row", letters, function(row, record)
    row:Child("New").Active = not record.read
    window.write(row:Child("Text"), text(record.titleEx.key))
    window.mark(row, record.id == open.id)
  end, function(record)
    Open(record)
    ShowList(letters)
    ShowLetter()
    letter:Child("Text"):Get(CS.ScrollView):ResetPosition()
  end, "page")
end

-- The newest first. The open one stays open when something in it has changed.
local function Show(all)
  local letters = { table.unpack(all or {}) }
  table.sort(letters, function(a, b) return a.createTime > b.createTime end)
  local stays
  for _, record in ipairs(letters) do
    stays = open and record.id == open.id and record or stays
  end
  if stays then
    open = stays
  elseif letters[1] then
    Open(letters[1])
  end
  letter.Active = open ~= nil
  card:Child("None").Active = all and not open
  if open then
    ShowList(letters)
    ShowLetter()
  end
end

function SetupWindow()
  window.closes(this.Owner)
  window.press(letter:Child("Take"), function() Change(open, "attachmentsGot") end)
end

function InitWindow()
  open = nil
  this:BindRemote(this:GameRequest("zvk/mail"), Show, true)
end
