-- An item to wear, and the materials for an upgrade at a workbench.

local Window = require 'Window'
local Crafting = require 'Crafting'
local Limit = require 'Limit'
local Net = require 'Net'
local Notices = require 'Notices'
local Text = require 'Text'
local Items = require 'Items'

local EquipWnd = Window.Of 'Craft'

-- The server's codes.
local done <const>, missingMaterials <const> = 1, 3

function EquipWnd:Init()
  Crafting.OnNeedClicked(self)
  self:OnClick('improve', function()
    if self.isWaiting then return end -- the server would charge another upgrade
    self.isWaiting = true
    Net.Send('Client_Equip_Upgrade_Req', { obj_id = self.slot.id })
  end)
  self:OnMessage('Server_Equip_Property_Update', function(response)
    local gear = response.property[1]
    if gear and gear.obj_id == self.slot.id then self:ShowProperties(gear) end
  end)
  self:OnMessage('Server_Equip_Upgrade_Rsp', function(response)
    self.isWaiting = false
    if response.err_code == done then
      self:ShowProperties(response.new_property, response.old_property)
    else
      Notices.Show(Text(response.err_code == missingMaterials and 'craft.lacking' or 'equip.hint'))
    end
  end)
  Items.OnChange(self, function() self:Refresh() end)
  self:OnEvent('GenerateMenuWnd.onSetCurrScience', function() self:Refresh() end)
end

-- slot: the slot of the item, as in Items.lua
function EquipWnd:Shown(slot)
  if not slot then return end
  self.slot, self.isWaiting = slot, false
  self:ShowProperties()
  Net.Send('Client_Equip_Property_Update_Req', { obj_ids = { slot.id } })
end

-- gear: the item's properties; nil until the server has sent them
-- before: the properties before an upgrade
function EquipWnd:ShowProperties(gear, before)
  self.gear, self.before = gear, before
  self:Refresh()
end

local function factsAbout(gear, before)
  local weapon, armor, facts = gear.weapon, gear.armor, {}
  local function addFact(text, value, previous, unit)
    if value == 0 then return end
    local better = previous and previous ~= value and (' (%+d)'):format(value - previous) or ''
    table.insert(facts, { title = Text(text), value = value .. (unit or '') .. better })
  end
  if weapon then
    addFact('equip.damage', weapon.attack_value, before and before.weapon.attack_value)
    addFact('equip.reach', weapon.attack_range / 100)
  else
    addFact('equip.guard', armor.defense_absorb, before and before.armor.defense_absorb, ' %')
  end
  local level = weapon and weapon.attack_mechanism or armor.defense_mechanism
  table.insert(facts, { title = Text 'equip.level', value = Text('equip.times', level, Limit 'GearUpgrades') })
  return facts
end

function EquipWnd:Refresh()
  local needs, hasMaterials, benchLevel = Crafting.Needs(self.slot.name)
  local isBest = self.gear and self.gear.isfulllevel
  local isNearBench = needs and CS.GameApp.Instance.GameData.RecipeData:CanTempLockLight(math.max(benchLevel, 1))
  self:Draw {
    thing = self.slot, name = Text('goods.' .. self.slot.name), facts = self.gear and factsAbout(self.gear, self.before) or {},
    needs = not isBest and needs or {}, hint = isBest and Text 'equip.best' or isNearBench and '' or Text 'equip.hint',
    isReady = hasMaterials and isNearBench and not isBest,
  }
end

function EquipWnd:Draw(gear)
  self:Show { name = gear.name, facts = gear.facts, hint = gear.hint, thing = { icon = gear.thing.icon } }
  Crafting.ShowNeeds(self, gear.needs)
  self:Child('improve').Enabled = gear.isReady
end

return EquipWnd
