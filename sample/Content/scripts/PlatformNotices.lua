-- The platform's notices at the login. Each is shown as often as it asks for. The notice that the game is too old is always
-- shown.

local LoginFlow = require 'LoginFlow'

local platform, notices, preferences = CS.PlatformManager.Instance, CS.NoticeManager.Instance, CS.Preferences

-- Returns a notice as NoticeWnd shows it.
local function describe(notice, read)
  local values = { title = '', content = '', picture = false, read = read }
  for _, text in pairs(notice.contentInfos) do values.title, values.content = text.title, text.content end
  for _, picture in pairs(notice.pictureList) do values.picture = picture.picUrl end
  return values
end

local function following()
  local notice = notices:GetFaceNoticeData()
  if not notice then return end
  local key, times = 'Notice' .. notice.noticeId, tonumber(notice.extraInfo.notice_frequency) or 1
  local seen = preferences.GetInt(key, 0)
  if seen >= times then return following() end
  return describe(notice, function()
    preferences.Set(key, seen + 1)
    return following()
  end)
end

local function update()
  local shop = platform:GetAppShopUrl()
  if shop ~= '' then platform:OpenWebView(shop) end
  CS.ServerManager.Instance:ExitApplication()
end

local function first()
  for _, notice in pairs(platform:LoadNoticeData(CS.NoticeType.forcedUpdateNotice)) do return describe(notice, update) end
  notices:InitFaceNoticeList()
  return following()
end

local function begin()
  if LoginFlow.stage ~= 'login' or uiMgr:IsShowing 'NoticeWnd' then return end
  local notice = first()
  if notice then uiMgr:OpenWindow('NoticeWnd', true, notice) end
end

CS.GameApp.Instance:AddEventListener('KELB_NOTICEDATA_BACK', begin)
if notices.m_bNoticeIsGet then begin() end
