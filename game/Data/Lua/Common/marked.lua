-- Gives letters and news the look of this game: emphasised words use the title font, links have a colour and a sign,
-- and a blank line is only a small gap. Texts may be written like web pages.
local marks = {
  -- The label drops wide and non-breaking spaces beside tags.
  { ">\u{A0}", ">&nbsp;" },
  { "\u{A0}<", "&nbsp;<" },
  { ">\u{3000}", ">&nbsp;&nbsp;&nbsp;&nbsp;" },
  { "\u{3000}<", "&nbsp;&nbsp;&nbsp;&nbsp;<" },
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

-- The gaps between two pieces of text, from a space to a blank line. The label drops white space beside tags, so it gets these.
local gaps = { "&nbsp;", "<br/>", "<br/><br/>" }

-- Tags of web pages that the label doesn't know, and the gap at their beginning and end.
local paragraphs = { p = 3, h1 = 3, h2 = 3, h3 = 3, div = 2, ul = 2, ol = 2, li = 2 }

-- Tags that begin something new, with no gap before or after them.
local places = { br = true, line = true, l = true, cell = true, c = true, body = true }

local function gapOf(space)
  return space:find "\n.*\n" and 3 or space:find "\n" and 2 or space ~= "" and 1 or 0
end

return function(words)
  -- The label keeps the alignment of the text before this one.
  local parts, gap, isFresh = { "<body align=automatic>" }, 0, true

  -- Writes the gap that is due, unless there is one already.
  local function space()
    if gap > 0 and not isFresh then
      parts[#parts + 1], isFresh = gaps[gap], true
    end
    gap = 0
  end

  -- The label takes each "<" for a tag, also that in "3 < 5".
  words = words:gsub("<([^%a/!])", "&lt;%1") .. "<>"
  for text, tag, closing, name in words:gmatch "([^<]*)(<(/?)(%w*)[^>]*>?)" do
    local before, inner, after = text:match "^(%s*)(.-)(%s*)$"
    gap = math.max(gap, gapOf(before))
    if inner ~= "" then
      space()
      parts[#parts + 1], gap, isFresh = inner:gsub("\n%s*\n", gaps[3]):gsub("\t", " "), gapOf(after), false
    end
    if paragraphs[name] then
      gap = math.max(gap, paragraphs[name])
    elseif places[name] then
      parts[#parts + 1], gap, isFresh = tag, 0, true
    elseif name ~= "" then
      if closing == "" then
        space()
      end
      parts[#parts + 1], isFresh = tag:gsub("%s", " "), isFresh and name ~= "img"
    end
  end
  words = table.concat(parts)
  for _, mark in ipairs(marks) do
    words = words:gsub(mark[1], mark[2])
  end
  return words
end
