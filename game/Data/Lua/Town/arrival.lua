-- Calls f once with the player's "zvk/baseinfo", as soon as the player has signed in and the server has sent it. For
-- scripts that live until the player signs out.
return function(component, f)
  component:Bind("zvk/baseinfo", function(info)
    if info and f then
      local greet = f
      f = nil
      greet(info)
    end
  end, true)
end
