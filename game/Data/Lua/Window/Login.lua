-- Signs the player in. First the directory server tells where the other servers are. Then the player signs in with name
-- and password, or with the token that was saved by the last session.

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

-- Seconds before each new attempt if the account server doesn't answer, and before the directory is asked again.
local pauses = { 1, 3, 9 }
local directoryPause = 5

-- The status and the codes with which a server refuses an expired token. After any other failure the token stays saved.
local unauthorised = 401
local refusals = { Error_TokenVerifyFailed = true, Error_KickReason_NeedLoginAgain = true }

-- The token of the present attempt, and the number of attempts without an answer.
local tried, failures = nil, 0

local isWaiting = false

-- What the player has pressed before the directory had answered. It is done as soon as the servers are known.
local early

-- While a saved token is tried, the window looks like the title before it. That mostly succeeds and leads straight to the town.
local function hide()
  card.Active, corner.Active = false, false
end

local function reveal()
  if not card.Active then
    card.Active, corner.Active = true, true
    local missing = name.value == "" and name or password
    missing.isSelected = true
  end
end

local function wait(waits)
  isWaiting = waits
  enter:Get(CS.ImageButton).isEnabled = not waits
  window.Write(enter:Child("Text"), text(waits and "Login_Waiting" or "Button_LightTheLamp"))
end

-- Opens a web page of the account server. Only the directory has its address.
local function openPage(open)
  if CS.BrannockManager.Instance.AccountWebServerUrl ~= "" then
    open(CS.SceneLogin.Instance)
  elseif isWaiting then
    early = function() openPage(open) end
    wait(true)
  else
    window.Hint(text "Login_NobodyAnswers")
  end
end

local function register()
  openPage(function(scene) scene:OnOpenRegisterPage() end)
end

-- Selects the text of a field, so that typing replaces it.
local function correct(field)
  field.isSelected = true
  field:SelectAll()
end

-- Explains why a name and a password were refused. Returns false for reasons that the game itself explains.
local function explainRefusal(reply)
  wait(false)
  local code = ((reply or {}).notify or {}).code
  if code == "Error_PasswordDoNotMatch" then
    this:BroadcastGameEvent("ShowMessageOK", text(code), function() correct(password) end)
  elseif code == "Error_AccountNotExist" then
    this:BroadcastGameEvent("ShowMessageYesNo", text(code), function(answer)
      if answer == "YES" then
        register()
      else
        correct(name)
      end
    end)
  else
    return false
  end
  return true
end

local function isExpired(error)
  local reply = error.LuaErrorRaw or {}
  return error.Status == unauthorised or refusals[(reply.kick or reply.notify or {}).code]
end

local try

-- The account server has not answered, or its answer can't be used: tries again later.
local function tryLater()
  reveal()
  failures = failures + 1
  if tried and pauses[failures] then
    local token = tried
    this:DelayInvokeInSeconds(pauses[failures], function() try(token) end)
  else
    window.Hint(text "Login_NobodyAnswers")
    wait(false)
  end
end

-- Called when the account server knows the player. The game server has to let them in too.
local function enterTown(reply)
  local account = reply and reply.result
  if not account then
    return tryLater()
  end
  this:SetData("accountCache", { accessToken = account.tokenAccess, openId = account.openId, entryType = "account" })
  this:SetData("town/name", account.entry)
  if stay.value then
    session.Keep(account.entry, account.tokenAccess)
  else
    session.Forget()
  end
  this:SetData("town/isGreeted", false)
  this:GameRequest("zvk/login"):ResetGameWhenFailed(false):Post(nil, function(login)
    if login.loginRet then
      cartoon.EnterTown()
    else
      tryLater()
    end
  end, function(refusal)
    local isTold = refusal and (refusal.kick or refusal.notify)
    if isTold then
      reveal()
      wait(false)
    else
      tryLater()
    end
    return not isTold
  end)
end

function try(token)
  wait(true)
  tried = token
  this:AccountRequest("Auth/" .. token):GetCS(function(reply) enterTown(reply.LuaResource) end, function(error)
    if isExpired(error) then
      session.Forget()
      wait(false)
      reveal()
    else
      tryLater()
    end
    return true
  end)
end

local function signInWithToken(token)
  failures = 0
  try(token)
end

-- The saved token, unless the player is about to sign in as somebody else.
local function keptToken()
  local kept = session.Kept()
  return kept and kept.name == name.value and password.value == "" and kept.token
end

local function signIn()
  if isWaiting then
    early = signIn
    return wait(true)
  end
  local token = keptToken()
  if token then
    return signInWithToken(token)
  end
  tried, failures = nil, 0
  if name.value == "" then
    name.isSelected = true
    return window.Hint(text "Hint_NameMissing")
  elseif password.value == "" then
    password.isSelected = true
    return window.Hint(text "Hint_PasswordMissing")
  end
  wait(true)
  this:AccountRequest("Auth"):Post({ __prototype = "ApiAuthInfo", entry = name.value, password = password.value }, enterTown, explainRefusal)
end

-- Called when the server that was asked last can't be reached.
local onNoAnswer = reveal

-- Asks the directory server until it gives an answer that use(reply) can read.
local function askDirectory(resource, use)
  onNoAnswer = function()
    reveal()
    window.Hint(text "Login_NobodyAnswers")
    this:DelayInvokeInSeconds(directoryPause, function() askDirectory(resource, use) end)
    return true
  end
  -- While the card shows, the player can type meanwhile.
  this:DirRequest(resource):SyncInput(not card.Active):ResetGameWhenFailed(false):Get(function(reply)
    -- An answer without the servers' addresses counts as none.
    local isWhole, mistake = xpcall(use, debug.traceback, reply)
    if not isWhole then
      CS.GameDebug.LogWarning("Login", mistake)
      onNoAnswer()
    end
  end, onNoAnswer)
end

local function useAccountServers(reply)
  onNoAnswer = tryLater
  local servers = CS.BrannockManager.Instance
  servers.AccountServerUrl, servers.AccountWebServerUrl = reply.accountUrl, reply.accountWebUrl
  wait(false)
  local token = keptToken()
  if early then
    early()
  elseif token then
    signInWithToken(token)
  else
    reveal()
  end
end

local function useWorld(reply)
  local world = reply.dirWorld.worldInfo
  local servers = CS.BrannockManager.Instance
  servers.GameServerUrl, servers.PushServerUrl = world.zvkUrl, world.pushUrl
  servers.MatchServerUrl, servers.GmServerUrl = world.matchUrl, world.gmUrl
  this:SetData("worldId", world.worldId)
  local list = corner:Child("Server"):Get(CS.PopupList)
  list.items, list.value = { world.worldName }, world.worldName
  askDirectory("DirAccount", useAccountServers)
end

-- The title screen shows the quay and the logo in the middle. Once that has faded, both glide aside to make room for the card.
local gliding = 0.8
local glided = 0
local function glide(part)
  this.Owner:Child("Quay"):Get(CS.LuaInjector).Sandbox.LookAt(260 * part)
  local logo = this.Owner:Child("Logo").Transform
  logo.LocalPosition = CS.Vector3(-300 * part, 372 - 32 * part, 0)
  logo.LocalScale = CS.Vector3(0.75 + 0.25 * part, 0.75 + 0.25 * part, 1)
end

function UpdateWindow(delta)
  if card.Active and glided < 1 and (this:GetData "LockInputFlags" or 0) & CS.LockInputFlag.Fade == 0 then
    glided = math.min(1, glided + delta / gliding)
    glide(glided * glided * (3 - 2 * glided))
    if glided == 1 then
      this.Owner:Child("Film"):Get(CS.LuaInjector).Sandbox.Begin()
    end
  end
end

function SetupWindow()
  glide(0)
  window.Press(enter, signIn)
  window.Press(card:Child("New"), register)
  window.Press(card:Child("Forgot"), function()
    openPage(function(scene) scene:OnOpenResetPasswordPage() end)
  end)
  window.Press(card:Child("Rules"), settings.ShowRules)
  name.onSubmit:Add(signIn)
  password.onSubmit:Add(signIn)
  local languages = corner:Child("Language"):Get(CS.PopupList)
  settings.BindLanguage(languages, this.Owner)
  -- After choosing a language, the player continues with the name.
  languages.onChange:Add(function() name.isSelected = true end)
end

function InitWindow()
  -- The directory mostly answers while the window still fades in, so the button only shows this once it was pressed.
  isWaiting = true
  name.isSelected = true
  local kept = session.Kept()
  if kept then
    name.value = kept.name
    hide()
  end
  this:Bind("DynamicConfig", function(config)
    if config then
      askDirectory("Dir", useWorld)
    elseif CS.ConfigDataManager.Instance.DynamicConfig then
      -- A configuration has come, but it names no servers. The next start asks for another one.
      this:BroadcastGameEvent("ShowMessageOK", text "Window_NetworkError", function() CS.GameGlobal.Instance:ResetGame() end)
    end
  end, true)
  -- The page on which new players register returns a token.
  this:RegisterGameEvent("OnSignupSuccess", function(arguments)
    name.value = arguments[0].entry
    signInWithToken(arguments[0].token)
  end)
  this:RegisterGameEvent("NetworkErrorNotResetGame", function() onNoAnswer() end)
end
