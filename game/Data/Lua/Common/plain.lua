-- Texts with mark-up, as plain ones.
local marks = { br = "\n" }

return function(words)
  return (words:gsub("<(%a+)[^>]*>", function(mark) return marks[mark] or "" end):gsub("</%a+>", ""):gsub("&nbsp;", " "))
end
