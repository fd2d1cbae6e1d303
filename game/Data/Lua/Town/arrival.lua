-- Calls f once, as soon as the servers know who has come into town, with their "zvk/baseinfo". For scripts that live as long as
-- a visit.
return function(component, f)
  component:Bind("zvk/baseinfo", function(info)
    if info and f then
      local greet = f
      f = nil
      greet(info)
    end
  end, true)
end
