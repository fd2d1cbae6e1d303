-- What the harbour office has to say. The town's scene fetches it.

local json = require "quibbet"
local window = require "Common/window"
local text = require "Common/text"
local plain = require "Common/plain"
local days = require "Town/days"

local card = this.Owner:Child("Card")
local page = card:Child("Page")

local function Show(news, open)
  window.fill(card:Child("List/View/Items"), "Widgets/ListItem", news, function(row, article)
    window.draw(row:Child("Icon"), "Interface.icons/" .. article.icon)
    window.write(row:Child("Text"), text(article.title))
    window.mark(row, article == open)
  end, function(article) Show(news, article) end, "page")
  window.write(page:Child("Subject"), text(open.title))
  window.write(page:Child("From"), days.Since(open.time))
  window.write(page:Child("Text/Text"), plain(text(open.body)))
  page:Child("Text"):Get(CS.ScrollView):ResetPosition()
end

function SetupWindow()
  window.closes(this.Owner)
end

function InitWindow()
  page.Active = false
  CS.SceneCity.Instance:FetchNotifyData(function(reply)
    local news = json.decode(reply)
    page.Active = true
    Show(news, news[1])
  end, function() window.hint(text "Page_NotFound") end)
end
