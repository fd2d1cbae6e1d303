-- Shows the news. The scene of the town downloads them.

local json = require "quibbet"
local window = require "Common/window"
local text = require "Common/text"
local marked = require "Common/marked"
local days = require "Town/days"

local card = this.Owner:Child("Card")
local page = card:Child("Page")
local state = card:Child("State")
local pins = { "news/pin-teal", "news/pin-plum", "news/pin-ember" }

-- What "marked" writes between two paragraphs.
local gap = marked("1\n\n2"):match ">1(.*)2$"

local news = {}

local function showHead(place, article, width, height)
  window.Draw(place:Child("Picture"), article.picture and "News." .. article.picture, width, height)
  window.Write(place:Child("Subject"), text(article.title))
  window.Write(place:Child("Days"), days.Since(article.time))
end

-- Writes a text as large as it fits on the paper of a notice. Returns whether it does.
local function fit(place, words)
  local label = place:Get(CS.UIHtmlLabel)
  for size = 27, 18, -1 do
    label.fontSize = size
    window.Write(place, words)
    if label.printedSize.Y < 260 then
      return true
    end
  end
end

-- Shows one article on the page, and the beginnings of the others in the list.
local function show(open)
  local others = {}
  for _, article in ipairs(news) do
    others[#others + 1] = article ~= open and article or nil
  end
  window.Fill(card:Child("List/View/Items"), "Window/News/Notice", others, function(notice, article)
    showHead(notice, article, 300, 320)
    notice:Child("Pin"):Get(CS.SpriteWidget).spriteName = pins[article.id % #pins + 1]
    local body = marked(text(article.body))
    local beginning = body:sub(1, (body:find(gap, 1, true) or 0) - 1)
    local link = marked("<a href='News/" .. article.id .. "'><u>" .. text "News_More" .. "</u></a>")
    -- Without its <body>, the link has the alignment of the article.
    if not fit(notice:Child("Text"), beginning .. gap .. link:match "<a.*") then
      fit(notice:Child("Text"), link)
    end
  end, show, "page")
  showHead(page, open, 680, 330)
  window.Write(page:Child("Text/Text"), marked(text(open.body)))
  page:Child("Text"):Get(CS.ScrollView):ResetPosition()
  window.Turn(page)
end

-- Until the news have arrived, the board says so.
local function showBoard(isFull)
  page.Active, card:Child("List").Active, state.Active = isFull, isFull, not isFull
end

function SetupWindow()
  window.Closes(this.Owner)
end

function InitWindow()
  window.StartAnew(this.Owner)
  showBoard(false)
  window.Write(state, text "Page_Loading")
  local function miss()
    window.Write(state, text "Page_NotFound")
  end
  CS.SceneCity.Instance:FetchNotifyData(function(reply)
    -- There may be no news, or the login page of a hotel's network has come instead.
    local isList, list = pcall(json.decode, reply)
    if not isList or not list[1] then
      return miss()
    end
    news = list
    showBoard(true)
    show(news[1])
  end, miss)
  this:RegisterGameEvent("OnLinkClick", function(arguments)
    for _, article in ipairs(news) do
      if arguments[0] == "News/" .. article.id then
        return show(article)
      end
    end
  end)
end
