-- Gives letters and news the look of this game: emphasised words use the title font, links have a colour and a sign,
-- and a blank line is only a small gap. Texts may be written like web pages.
local marks = {
  { "&amp;", "&" },
  { "&quot;", '"' },
  { "<cmt ", "<cmt align=center " },
  { "<br/><br/>", "<br/><font size=1><br/></font>" },
  { "<b>", "<font face=TitleFont>" },
  { "</b>", "</font>" },
  { "<font color", "<font face=TitleFont color" },
  { "<s>", "<font color=#8A5A44><s>" },
  { "</s>", "</s></font>" },
  { "(<a [^>]*>)(.-)</a>", "%1<font face=TitleFont color=#B65C24>%2</font><img src='Text.link'/></a>" },
}

-- Tags that begin something new. The label drops the white space beside them.
local places = { br = true, line = true, l = true, cell = true, c = true, indent = true, body = true }

-- Tags of web pages that the label doesn't know, and the line breaks that they stand for.
local paragraphs = {
  p = "\n\n", ["/p"] = "\n\n", div = "\n", ["/div"] = "\n",
  h1 = "\n\n", ["/h1"] = "\n", h2 = "\n\n", ["/h2"] = "\n", h3 = "\n\n", ["/h3"] = "\n",
  ul = "", ["/ul"] = "\n", ol = "", ["/ol"] = "\n", li = "\n", ["/li"] = "",
}

local function separate(tag, name)
  return paragraphs[name] or places[name:match "%w+"] and tag
end

return function(words)
  -- The label takes each "<" for a tag, also that in "3 < 5".
  words = words:gsub("<([^%a/!])", "&lt;%1"):gsub("\t", " "):gsub("%s*(<(/?%w+)[^>]*>)%s*", separate)
  -- It keeps the alignment of the text before this one.
  words = ("<body align=automatic>" .. words):gsub("(<body[^>]*>)\n+", "%1")
  -- It also drops white space beside other tags, which would join words and lines.
  words = words:gsub("\n\n+", "<br/><br/>"):gsub("\n", "<br/>"):gsub(" <", "&nbsp;<"):gsub("> ", ">&nbsp;"):gsub("\u{3000}", ("&nbsp;"):rep(4))
  for _, mark in ipairs(marks) do
    words = words:gsub(mark[1], mark[2])
  end
  return words
end
