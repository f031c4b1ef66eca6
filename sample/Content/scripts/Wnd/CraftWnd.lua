-- Recipes with their materials, and the queue.

local Window = require 'Window'
local Crafting = require 'Crafting'
local Net = require 'Net'
local Show = require 'Show'
local Quests = require 'Quests'
local Items = require 'Items'
local ChooseAmount = require 'Amount'

local CraftWnd = Window.Of 'Craft'

-- The maximum to craft at a time.
local maxPerOrder <const> = 20

function CraftWnd:Init()
  self:OnPage('kind', 'recipes', function() self:ShowRecipes(self.wanted) end)
  self:Child('onlyReady').OnChanged:Add(function()
    self:ShowRecipes(self.wanted)
    self:ScrollToChosen 'recipes'
  end)
  self:OnChoose('recipes', function(recipe)
    self.wanted = recipe.id
    self:ShowRecipe(recipe)
  end)
  Crafting.OnNeedClicked(self)
  ChooseAmount(self, function() return self.recipe.maxAmount end)
  self:OnClick('make', function()
    if self.recipe.isPlaceable then self:Close() end
    Crafting.Make(self.recipe, self.amount)
    self:ShowQueue()
  end)
  Items.OnChange(self, function() self:Refresh() end)
  for _, name in ipairs { 'Server_Manufacture_Rsp', 'Server_Query_Recipe_Status_Rsp' } do
    self:OnMessage(name, function() self:Refresh() end)
  end
  self:OnEvent('GenerateMenuWnd.onSetCurrScience', function() self:Refresh() end)
  self:Every(0.25, function() self:ShowQueue() end)
end

-- Selects the wanted recipe, or a recipe for the player's quest. It stays wanted on all pages, until the player clicks on another.
function CraftWnd:Shown(wanted)
  self.recipe, self.wanted = nil, wanted or Quests.NeededItem()
  if wanted then
    self.view:GetController('kind').SelectedPage = 'all'
    self:Child('onlyReady').Selected = false
  end
  Net.Send 'Client_Query_Recipe_Status_Req'
  self:Refresh()
  self:ScrollToChosen 'recipes'
end

function CraftWnd:Refresh()
  self:Draw { recipes = Crafting.Recipes(), queue = Crafting.QueueRows() }
end

function CraftWnd:ShowQueue()
  if Crafting.queue[1] then self:Fill('queue', Crafting.QueueRows()) end
end

-- craft: the recipes, of the kinds "tools", "food", "wear" and "home", and the queue
function CraftWnd:Draw(craft)
  self.recipes = craft.recipes
  self:Fill('queue', craft.queue)
  self:ShowRecipes(self.recipe and self.recipe.id or self.wanted, self.recipe and self:Child('recipes').NumItems > 0)
end

-- Shows the recipes of the page, and selects one of them: the one with this id, or else the first. If it stays, it is shown even when the
-- materials run out: otherwise, the next click on "Craft" would make something else.
function CraftWnd:ShowRecipes(id, stays)
  local kind, onlyReady = self.view:GetController('kind').SelectedPage, self:Child('onlyReady').Selected
  local shown, chosen, current = {}, 1, nil
  for _, recipe in ipairs(self.recipes) do
    if recipe.id == id then current = recipe end
    if (kind == 'all' or kind == recipe.kind) and (recipe.state == 'ready' or not onlyReady or stays and recipe == current) then
      table.insert(shown, recipe)
      if recipe == current then chosen = #shown end
    end
  end
  self:FillRecipes(shown)
  if shown[1] then self:Child('recipes').SelectedIndex = chosen - 1 end
  local selected = shown[chosen] or current
  if selected then self:ShowRecipe(selected) end
end

local function showRow(row, recipe)
  Show.Values(row, { title = recipe.name, icon = recipe.icon, note = recipe.note, state = recipe.state })
end

-- Keeps the rows if possible: the player may be clicking on one when an item is finished.
function CraftWnd:FillRecipes(recipes)
  local list = self:Child 'recipes'
  if list.NumItems ~= #recipes then return self:Fill('recipes', recipes, showRow) end
  self.rows.recipes = recipes
  for index, recipe in ipairs(recipes) do showRow(list:GetChildAt(index - 1), recipe) end
end

function CraftWnd:ShowRecipe(recipe)
  local amount = self.recipe and self.recipe.id == recipe.id and self.amount or 1
  self.recipe = recipe
  self:Show {
    thing = { icon = recipe.icon }, name = recipe.name, text = recipe.text, place = recipe.place,
    state = recipe.state, hint = recipe.hint or '',
  }
  Crafting.ShowNeeds(self, recipe.needs)
  self:SetAmount(amount)
end

-- Limits the amount to the materials. Objects that stand in the world are placed one at a time.
function CraftWnd:SetAmount(amount)
  self.amount = math.max(1, math.min(amount, self.recipe.maxAmount or 1, maxPerOrder))
  self:Show { amount = not self.recipe.isPlaceable and { title = self.amount } }
  self:Child('make').Enabled = self.recipe.state == 'ready' and not self.recipe.needsStation
end

return CraftWnd
