-- Calls f once, as soon as the player has signed in and the server has sent "zvk/baseinfo". For scripts that live until the
-- player signs out.
return function(component, f)
  local hasArrived = false
  component:Bind("zvk/baseinfo", function(info)
    if info and not hasArrived then
      hasArrived = true
      f()
    end
  end, true)
end
