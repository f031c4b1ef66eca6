-- Something to wear, and what an upgrade at a workbench takes.

local Window = require 'Window'
local Crafting = require 'Crafting'
local Net = require 'Net'
local Notices = require 'Notices'
local Text = require 'Text'
local Items = require 'Items'

local EquipWnd = Window.Of 'Craft'

-- The maximum number of upgrades.
local most <const> = 3

-- The server's codes.
local done <const>, lacking <const> = 1, 3

function EquipWnd:Init()
  Crafting.Explain(self)
  self:OnClick('improve', function()
    if self.waits then return end -- the server would charge another upgrade
    self.waits = true
    Net.Send('Client_Equip_Upgrade_Req', { obj_id = self.place.id })
  end, self.Once)
  self:OnMessage('Server_Equip_Property_Update', function(answer)
    if answer.property[1] then self:Read(answer.property[1]) end
  end)
  self:OnMessage('Server_Equip_Upgrade_Rsp', function(answer)
    self.waits = false
    if answer.err_code == done then
      self:Read(answer.new_property, answer.old_property)
    else
      Notices.Show(Text(answer.err_code == lacking and 'craft.lacking' or 'equip.hint'))
    end
  end)
  Items.Follow(self, function() self:Refresh() end)
  self:OnEvent('GenerateMenuWnd.onSetCurrScience', function() self:Refresh() end)
end

-- place: the slot of the item, as in Items.lua
function EquipWnd:Shown(place)
  if not place then return end
  self.place, self.facts, self.waits = place, {}, false
  self:Refresh()
  Net.Send('Client_Equip_Property_Update_Req', { obj_ids = { place.id } })
end

-- before: the values before an upgrade
function EquipWnd:Read(gear, before)
  local weapon, armor = gear.weapon, gear.armor
  self.facts, self.isBest = {}, gear.isfulllevel
  local function tell(text, value, was, unit)
    if value == 0 then return end
    local better = was and was ~= value and (' (%+d)'):format(value - was) or ''
    table.insert(self.facts, { title = Text(text), value = value .. (unit or '') .. better })
  end
  if weapon then
    tell('equip.damage', weapon.attack_value, before and before.weapon.attack_value)
    tell('equip.reach', weapon.attack_range / 100)
  else
    tell('equip.guard', armor.defense_absorb, before and before.armor.defense_absorb, ' %')
  end
  local level = weapon and weapon.attack_mechanism or armor.defense_mechanism
  table.insert(self.facts, { title = Text 'equip.level', value = Text('equip.times', level, most) })
  self:Refresh()
end

function EquipWnd:Refresh()
  local needs, areThere, science = Crafting.Needs(self.place.name)
  local isNear = needs and CS.GameApp.Instance.GameData.RecipeData:CanTempLockLight(math.max(science, 1))
  self:Draw {
    thing = self.place, name = Text('goods.' .. self.place.name), facts = self.facts, needs = not self.isBest and needs or {},
    hint = self.isBest and Text 'equip.best' or isNear and '' or Text 'equip.hint', isReady = areThere and isNear and not self.isBest,
  }
end

function EquipWnd:Draw(gear)
  self:Show { name = gear.name, facts = gear.facts, hint = gear.hint, thing = { icon = gear.thing.icon } }
  Crafting.ShowNeeds(self, gear.needs)
  self:Child('improve').Enabled = gear.isReady
end

return EquipWnd
