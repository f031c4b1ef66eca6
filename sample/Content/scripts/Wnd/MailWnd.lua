-- Letters, and what lies in them.

local Window = require 'Window'
local Show = require 'Show'

local MailWnd = Window.Of 'Mail'
MailWnd.modal = true

function MailWnd:Init()
  self:OnChoose('letters', function(letter) self:Read(letter) end)
end

-- mail: how many there are in words, and the letters
function MailWnd:Draw(mail)
  self:Show { count = mail.count, letter = 'none' }
  self:Fill('letters', mail.letters, function(row, letter)
    Show.Values(row, {
      title = letter.subject, from = letter.from, time = letter.day, icon = letter.icon, state = letter.state,
    })
  end)
  if mail.letters[1] then self:Choose('letters', 1) end
end

function MailWnd:Read(letter)
  self:Show {
    letter = 'read', subject = letter.subject, from = letter.from .. ', ' .. letter.time,
    page = { text = letter.text }, things = letter.things, take = #letter.things > 0,
  }
end

return MailWnd
