-- What luacheck, and editors that use it, have to know about the scripts in game/Data/Lua.
std = "lua54"
-- The program gives these to every script. It also calls functions that a script defines at its top.
globals = { "CS", "this", "self", "Hashtable", "TextMap" }
allow_defined_top = true
-- 131, 212: functions and arguments that only the program uses. 431: a parameter with the name of a function outside. 542: a branch with only a comment.
ignore = { "131", "212", "431", "542" }
max_line_length = false
