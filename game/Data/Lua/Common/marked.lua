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

return function(words)
  for _, mark in ipairs(marks) do
    words = words:gsub(mark[1], mark[2])
  end
  -- The label would keep the alignment of the text before this one.
  return "<body align=automatic>" .. words
end
