-- What can be made, what it takes, and what is being made.

local Window = require 'Window'
local Show = require 'Show'

local CraftWnd = Window.Of 'Craft'

function CraftWnd:Init()
  self:OnPage('kind', function() self:List() end)
  self:Child('onlyReady').OnChanged:Add(function() self:List() end)
  self:OnChoose('recipes', function(recipe) self:Read(recipe) end)
end

-- craft: the recipes, of the kinds "tools", "food", "wear" and "home", and the queue of what is being made
function CraftWnd:Draw(craft)
  self.recipes = craft.recipes
  self:Fill('queue', craft.queue)
  self:List()
end

function CraftWnd:List()
  local kind, onlyReady = self.view:GetController('kind').SelectedPage, self:Child('onlyReady').Selected
  local shown = {}
  for _, recipe in ipairs(self.recipes) do
    if (kind == 'all' or kind == recipe.kind) and (recipe.state == 'ready' or not onlyReady) then table.insert(shown, recipe) end
  end
  self:Fill('recipes', shown, function(row, recipe)
    Show.Values(row, { title = recipe.name, icon = recipe.icon, note = recipe.note, state = recipe.state })
  end)
  if shown[1] then self:Choose('recipes', 1) end
end

function CraftWnd:Read(recipe)
  self:Show {
    thing = { icon = recipe.icon }, name = recipe.name, text = recipe.text, place = recipe.place, needs = recipe.needs,
    state = recipe.state, hint = recipe.hint or '', amount = { title = 1 },
  }
  self:Child('make').Enabled = recipe.state == 'ready'
end

return CraftWnd
