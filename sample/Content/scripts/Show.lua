-- Shows values in the parts of a component that have the same names:
--
--   Show.Values(row, { title = 'Axe', icon = 'axe', wear = { 7, 10 }, state = 'new', news = false })
--
--   text        the text
--   loader      an image: its URL, or its name in the package "Resources"
--   progress    the value and its maximum
--   list        its rows, each a table of values for the parts of the row
--   controller  the name of the page
--   all others  a table of values for their own parts
--
-- false hides a part, and any other value shows it.

local Show = {}

local function urlOf(image)
  return (image == '' or image:find '^ui://') and image or 'ui://Resources/' .. image
end

local function showValue(part, value)
  part.Visible = value ~= false
  if type(value) == 'boolean' then return end
  if part.Url then
    part.Url = urlOf(value)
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

local function failMissing(component, name)
  local owner = component.Name ~= '' and component.Name or 'A row'
  error(owner .. " has no '" .. name .. "'", 3)
end

function Show.Values(component, values)
  for name, value in pairs(values) do
    local controller = component:GetController(name)
    if controller then
      controller.SelectedPage = value
    else
      showValue(component:GetChild(name) or failMissing(component, name), value)
    end
  end
end

-- Shows an item in its slot, such as { icon = 'axe', count = 4, wear = { 7, 10 }, state = 'new' }. An empty table shows an empty slot.
function Show.Item(slot, item)
  Show.Values(slot, {
    icon = item.icon or '', title = item.count or '', state = item.state or 'plain', wear = item.wear or false,
  })
end

-- Replaces all rows of a list. show(row, values) can say how a row shows its values. Virtual lists call it when a row becomes
-- visible.
function Show.Rows(list, rows, show)
  show = show or list.DefaultItem:find 'ItemSlot$' and Show.Item or Show.Values
  list.Visible = #rows > 0 -- an empty list would still catch clicks
  if list.IsVirtual then
    list.ItemRenderer = function(index, row) show(row, rows[index + 1]) end
    list.NumItems = #rows
    return
  end
  list:RemoveChildren(true)
  for _, values in ipairs(rows) do show(list:AddItemFromPool(), values) end
end

-- Returns three stars as rows of a list. "count" of them are bright.
function Show.Stars(count)
  local stars = {}
  for rank = 1, 3 do
    stars[rank] = { icon = rank <= count and 'ui://Common/mark-star' or 'ui://Common/mark-star-empty' }
  end
  return stars
end

return Show
