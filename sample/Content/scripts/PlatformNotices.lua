-- The platform's notices at the login. Each notice says how often players see it. The notice that the game is too old is always
-- shown.

local LoginFlow = require 'LoginFlow'

local platform, notices, preferences = CS.PlatformManager.Instance, CS.NoticeManager.Instance, CS.Preferences

-- Returns a notice as NoticeWnd shows it.
local function describeNotice(notice, onRead)
  local values = { title = '', content = '', picture = false, onRead = onRead }
  for _, text in pairs(notice.contentInfos) do values.title, values.content = text.title, text.content end
  for _, picture in pairs(notice.pictureList) do values.picture = picture.picUrl end
  return values
end

local function nextNotice()
  local notice = notices:GetFaceNoticeData()
  if not notice then return end
  local key, maxViews = 'Notice' .. notice.noticeId, tonumber(notice.extraInfo.notice_frequency) or 1
  local views = preferences.GetInt(key, 0)
  if views >= maxViews then return nextNotice() end
  return describeNotice(notice, function()
    preferences.Set(key, views + 1)
    return nextNotice()
  end)
end

local function openShop()
  local shop = platform:GetAppShopUrl()
  if shop ~= '' then platform:OpenWebView(shop) end
  CS.ServerManager.Instance:ExitApplication()
end

local function firstNotice()
  for _, notice in pairs(platform:LoadNoticeData(CS.NoticeType.forcedUpdateNotice)) do return describeNotice(notice, openShop) end
  notices:InitFaceNoticeList()
  return nextNotice()
end

local function showNotices()
  if LoginFlow.stage ~= 'login' or uiMgr:IsShowing 'NoticeWnd' then return end
  local notice = firstNotice()
  if notice then uiMgr:OpenWindow('NoticeWnd', true, notice) end
end

CS.GameApp.Instance:AddEventListener('KELB_NOTICEDATA_BACK', showNotices)
if notices.m_bNoticeIsGet then showNotices() end
