-- The door to the town. First the directory says where the servers are; then a name and a password open, or the session
-- that was kept from last time.

local window = require "Common/window"
local text = require "Common/text"
local session = require "Town/session"
local settings = require "Town/settings"
local cartoon = require "Town/cartoon"

local card = this.Owner:Child("Card")
local corner = this.Owner:Child("Corner")
local name = card:Child("Name"):Get(CS.InputField)
local password = card:Child("Password"):Get(CS.InputField)
local stay = card:Child("Stay"):Get(CS.Toggle)
local enter = card:Child("Enter")

-- Seconds until a key is shown again that the server had no time for.
local pauses = { 1, 3, 9 }

-- Seconds until a directory that has failed is asked again.
local patience = 5

-- What a server says of a key that is no good any more. Whatever else goes wrong passes, and the key stays.
local unauthorised = 401
local refusals = { Error_TokenVerifyFailed = true, Error_KickReason_NeedLoginAgain = true }

-- The key that is being shown, and how often nobody has looked at it.
local shown, misses = nil, 0

local isWaiting = false

-- While the first key is tried, nobody sees the door: most often it opens.
local function Appear()
  this:SetData("LoginContext/TriesKey", false)
end

local function Wait(waits)
  isWaiting = waits
  enter:Get(CS.ImageButton).isEnabled = not waits
  window.write(enter:Child("Text"), text(waits and "Login_Waiting" or "Button_LightTheLamp"))
end

local function Open(reply)
  local account = reply.result
  this:SetData("accountCache", { accessToken = account.tokenAccess, openId = account.openId, entryType = "account" })
  this:SetData("town/name", account.entry)
  if stay.value then
    session.Keep(account.entry, account.tokenAccess)
  else
    session.Forget()
  end
  this:SetData("town/isGreeted", false)
  cartoon.EnterTown()
end

local function WriteIn()
  CS.SceneLogin.Instance:OnOpenRegisterPage()
end

-- What was wrong is marked: the next key writes over it.
local function WriteAnew(field)
  field.isSelected = true
  field:SelectAll()
end

-- False leaves it to the game to say what is wrong.
local function StayOutside(reply)
  Wait(false)
  local code = ((reply or {}).notify or {}).code
  if code == "Error_PasswordDoNotMatch" then
    this:BroadcastGameEvent("ShowMessageOK", text(code), function() WriteAnew(password) end)
  elseif code == "Error_AccountNotExist" then
    this:BroadcastGameEvent("ShowMessageYesNo", text(code), function(answer)
      if answer == "YES" then
        WriteIn()
      else
        WriteAnew(name)
      end
    end)
  else
    return false
  end
  return true
end

local function IsRefusal(error)
  local reply = error.LuaErrorRaw or {}
  return error.Status == unauthorised or refusals[(reply.kick or reply.notify or {}).code]
end

local SignInWith

-- Nobody has answered, or not to the point.
local function Miss()
  Appear()
  misses = misses + 1
  if shown and pauses[misses] then
    local key = shown
    this:DelayInvokeInSeconds(pauses[misses], function() SignInWith(key) end)
  else
    window.hint(text "Login_NobodyAnswers")
    Wait(false)
  end
end

local function ShowKey(key)
  misses = 0
  SignInWith(key)
end

-- The key is good for some weeks; after that the door is as before.
function SignInWith(key)
  Wait(true)
  shown = key
  this:AccountRequest("Auth/" .. key):GetCS(function(reply) Open(reply.LuaResource) end, function(error)
    if IsRefusal(error) then
      session.Forget()
      Wait(false)
      Appear()
    else
      Miss()
    end
    return true
  end)
end

local function SignIn()
  if isWaiting then
    return
  end
  local kept = session.Kept()
  if kept and kept.name == name.value and password.value == "" then
    return ShowKey(kept.token)
  end
  shown, misses = nil, 0
  if name.value == "" then
    name.isSelected = true
    return window.hint(text "Hint_NameMissing")
  elseif password.value == "" then
    password.isSelected = true
    return window.hint(text "Hint_PasswordMissing")
  end
  Wait(true)
  this:AccountRequest("Auth"):Post({ __prototype = "ApiAuthInfo", entry = name.value, password = password.value }, Open, StayOutside)
end

-- What to do when nobody answers at all.
local Silence = Appear

-- Without the directory there is no door to knock at.
local function Find(resource, meet)
  Silence = function()
    Appear()
    window.hint(text "Login_NobodyAnswers")
    this:DelayInvokeInSeconds(patience, function() Find(resource, meet) end)
    return true
  end
  this:DirRequest(resource):ResetGameWhenFailed(false):Get(function(reply)
    -- One that doesn't say where the servers are is as good as none.
    local isWhole, mistake = xpcall(meet, debug.traceback, reply)
    if not isWhole then
      CS.GameDebug.LogWarning("Login", mistake)
      Silence()
    end
  end, Silence)
end

local function MeetAccounts(reply)
  Silence = Miss
  local servers = CS.BrannockManager.Instance
  servers.AccountServerUrl, servers.AccountWebServerUrl = reply.accountUrl, reply.accountWebUrl
  Wait(false)
  local kept = session.Kept()
  if kept then
    name.value = kept.name
    ShowKey(kept.token)
  end
end

local function MeetWorld(reply)
  local world = reply.dirWorld.worldInfo
  local servers = CS.BrannockManager.Instance
  servers.GameServerUrl, servers.PushServerUrl = world.zvkUrl, world.pushUrl
  servers.MatchServerUrl, servers.GmServerUrl = world.matchUrl, world.gmUrl
  this:SetData("worldId", world.worldId)
  local list = corner:Child("Server"):Get(CS.PopupList)
  list.items, list.value = { world.worldName }, world.worldName
  Find("DirAccount", MeetAccounts)
end

-- The picture before has the quay and the logo in the middle. Once it has faded, both glide aside and make room for the card.
local gliding = 0.8
local glided = 0
local function Glide(part)
  this.Owner:Child("Quay"):Get(CS.LuaInjector).Sandbox.LookAt(260 * part)
  local logo = this.Owner:Child("Logo").Transform
  logo.LocalPosition = CS.Vector3(-300 * part, 372 - 32 * part, 0)
  logo.LocalScale = CS.Vector3(0.75 + 0.25 * part, 0.75 + 0.25 * part, 1)
end

function UpdateWindow(delta)
  if glided < 1 and (this:GetData "LockInputFlags" or 0) & CS.LockInputFlag.Fade == 0 then
    glided = math.min(1, glided + delta / gliding)
    Glide(glided * glided * (3 - 2 * glided))
    if glided == 1 then
      this.Owner:Child("Film"):Get(CS.LuaInjector).Sandbox.Begin()
    end
  end
end

function SetupWindow()
  Glide(0)
  window.press(enter, SignIn)
  window.press(card:Child("New"), WriteIn)
  window.press(card:Child("Forgot"), function()
    CS.SceneLogin.Instance:OnOpenResetPasswordPage()
  end)
  window.press(card:Child("Rules"), settings.ShowRules)
  name.onSubmit:Add(SignIn)
  password.onSubmit:Add(SignIn)
  local languages = corner:Child("Language"):Get(CS.PopupList)
  settings.BindLanguage(languages, this.Owner)
  -- Whoever has found theirs goes on writing.
  languages.onChange:Add(function() name.isSelected = true end)
end

function InitWindow()
  Wait(true)
  this:SetData("LoginContext/TriesKey", session.Kept() ~= nil)
  name.isSelected = true
  this:Bind("DynamicConfig", function(config)
    if config then
      Find("Dir", MeetWorld)
    end
  end, true)
  -- Written into the harbour book: the page hands over a key of its own.
  this:RegisterGameEvent("OnSignupSuccess", function(arguments)
    name.value = arguments[0].entry
    ShowKey(arguments[0].token)
  end)
  this:RegisterGameEvent("NetworkErrorNotResetGame", function() Silence() end)
end
