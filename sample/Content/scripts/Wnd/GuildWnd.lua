-- Those who belong together.

local Window = require 'Window'

local GuildWnd = Window.Of 'Group'
GuildWnd.modal = true

function GuildWnd:Init()
  self:OnPage('page', function(page) self:Fill('people', self.guild[page]) end)
end

-- guild: what is said of it, and rows of "people", of those whose "wishes" is to join, and of "others"
function GuildWnd:Draw(guild)
  self.guild = guild
  self:Show {
    name = guild.name, level = guild.level, honour = guild.honour, about = guild.about, notice = guild.notice,
    news = #guild.wishes > 0 and { title = #guild.wishes },
  }
  self:Child('open').Selected = guild.open
  self:Fill('people', guild[self.view:GetController('page').SelectedPage])
  if guild.me then self:Choose('people', guild.me) end
end

return GuildWnd
