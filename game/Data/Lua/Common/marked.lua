-- Gives letters and news the look of this game: emphasised words use the title font, links have a colour and a sign,
-- and a blank line is only a small gap.
local marks = {
  { "<cmt ", "<cmt align=center " },
  { "<br/><br/>", "<br/><font size=1><br/></font>" },
  { "<b>", "<font face=TitleFont>" },
  { "</b>", "</font>" },
  { "<font color", "<font face=TitleFont color" },
  { "<s>", "<font color=#8A5A44><s>" },
  { "</s>", "</s></font>" },
  { "(<a [^>]*>)(.-)</a>", "%1<font face=TitleFont color=#B65C24>%2</font><img src='Text.link'/></a>" },
}

-- Tags that begin something new, so that no space belongs beside them.
local places = { br = true, line = true, l = true, cell = true, c = true, indent = true, body = true }

-- Tags of web pages that the label doesn't know, with what to write at their end. Where they begin, "<l></l>" ends the
-- line if something stands on it.
local paragraphs = { p = "<br/><br/>", div = "<br/>", li = "<br/>", ul = "<br/>", ol = "<br/>", h1 = "<br/>", h2 = "<br/>", h3 = "<br/>" }

-- The label drops white space beside a tag, which would join the words on both sides of it.
local function keepSpaces(before, tag, closing, name, after)
  if paragraphs[name] then
    return closing == "/" and paragraphs[name] or "<l></l>"
  elseif not places[name] then
    return (before == "" and "" or "&nbsp;") .. tag .. (after == "" and "" or "&nbsp;")
  end
end

return function(words)
  words = words:gsub("(%s*)(<(/?)(%w+)[^>]*>)(%s*)", keepSpaces)
  for _, mark in ipairs(marks) do
    words = words:gsub(mark[1], mark[2])
  end
  -- The label would keep the alignment of the text before this one.
  return "<body align=automatic>" .. words
end
