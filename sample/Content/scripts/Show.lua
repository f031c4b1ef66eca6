-- Shows values in the parts of a component that have the same names:
--
--   Show.Values(row, { title = 'Axe', icon = 'axe', wear = { 7, 10 }, state = 'new', news = false })
--
--   a text        gets what is to be read
--   a picture     gets its address, or its name in the package "Resources"
--   a bar         gets how much there is, and of how much
--   a list        gets its rows, each a table of values for the parts of a row
--   a controller  gets the page to turn to
--   all others    get a table of values for their own parts
--
-- false hides a part, and everything else lets it be seen.

local Show = {}

local function addressOf(picture)
  return (picture == '' or picture:find '^ui://') and picture or 'ui://Resources/' .. picture
end

local function put(part, value)
  part.Visible = value ~= false
  if type(value) == 'boolean' then return end
  if part.Url then
    part.Url = addressOf(value)
  elseif type(value) ~= 'table' then
    part.Text = tostring(value)
  elseif part.DefaultItem then
    Show.Rows(part, value)
  elseif part.Max then
    part.Max, part.Value = value[2], value[1]
    local mood = part:GetController 'mood'
    if mood then mood.SelectedPage = value[1] < value[2] * 0.3 and 'low' or 'good' end
  else
    Show.Values(part, value)
  end
end

local function missing(component, name)
  local whose = component.Name ~= '' and component.Name or 'A row'
  error(whose .. " has no '" .. name .. "'", 3)
end

function Show.Values(component, values)
  for name, value in pairs(values) do
    local controller = component:GetController(name)
    if controller then
      controller.SelectedPage = value
    else
      put(component:GetChild(name) or missing(component, name), value)
    end
  end
end

-- Shows a thing in its place; an empty table is an empty place.
-- { icon = 'axe', count = 4, wear = { 7, 10 }, state = 'new' }
function Show.Thing(place, thing)
  Show.Values(place, {
    icon = thing.icon or '', title = thing.count or '', state = thing.state or 'plain', wear = thing.wear or false,
  })
end

-- Fills a list anew: nothing is left of what its rows have shown before. show(row, values) may say how each is shown. A virtual
-- list asks for that when a row comes into sight.
function Show.Rows(list, rows, show)
  show = show or list.DefaultItem:find 'ItemSlot$' and Show.Thing or Show.Values
  list.Visible = #rows > 0 -- an empty one would only catch the mouse
  if list.IsVirtual then
    list.ItemRenderer = function(index, row) show(row, rows[index + 1]) end
    list.NumItems = #rows
    return
  end
  list:RemoveChildren(true)
  for _, values in ipairs(rows) do show(list:AddItemFromPool(), values) end
end

-- Rows of stars: so many of the three are bright, the others are still to be won.
function Show.Stars(count)
  local stars = {}
  for place = 1, 3 do
    stars[place] = { icon = place <= count and 'ui://Common/mark-star' or 'ui://Common/mark-star-empty' }
  end
  return stars
end

return Show
