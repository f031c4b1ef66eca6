-- The Lua side of the bridge between scripts and C#. LuaEnv.cs passes these arguments, and BridgeHelpers.cs describes the functions
-- that this file returns. Members that scripts have used are cached, so that later uses don't call C# to find them.
local findType, findModule, releaseHandle, beginLoop, nextElement, log, handles, enterCoroutine, leaveCoroutine, interruptionMark,
  findText, matchText, nextMatch = ...
local type, rawset, error, setmetatable, tostring = type, rawset, error, setmetatable, tostring

setmetatable(handles, { __mode = 'v' })

-- Raises the exception of a C# function. Lua calls this as the exception's __close, after the C# function has returned: an error that
-- jumped over C# code would crash the process.
local function rethrow(exception)
  error(exception, 0)
end

-- Returns functions that read and write the members of a type. bind(name) returns either a fixed value, or
-- three values: nil, a getter and a setter.
local function accessors(bind)
  local values, getters, setters = {}, {}, {}
  local entry, isDictionary

  -- Finds a member in C# and caches it.
  local function learn(key)
    local value, get, set = bind(key)
    values[key], getters[key], setters[key] = value, get or false, set or false
  end

  -- Finds out how to read and write a collection by key. Missing keys of a dictionary are nil.
  local function learnEntries()
    learn 'get_Item' learn 'set_Item' learn 'TryGetValue'
    local try = values.TryGetValue
    entry, isDictionary = values.get_Item, try ~= nil
    if try then
      entry = function(object, key)
        local found, value = try(object, key)
        if found then return value end
      end
    end
  end

  local function index(object, key)
    local value = values[key]
    if value ~= nil then return value end
    local get = getters[key]
    if get then return get(object) end
    if get == nil and type(key) == 'string' then
      learn(key)
      return index(object, key)
    end
    if isDictionary == nil then learnEntries() end
    if isDictionary or type(key) ~= 'string' then return entry(object, key) end
  end

  local function newindex(object, key, value)
    if type(key) == 'string' and setters[key] == nil then learn(key) end
    local set = setters[key]
    if set then return set(object, value) end
    if isDictionary == nil then learnEntries() end
    if type(key) == 'string' and (not isDictionary or values[key] or getters[key]) then error("'" .. key .. "' can't be set", 2) end
    if isDictionary and value == nil then
      index(object, 'Remove')(object, key)
    else
      values.set_Item(object, key, value)
    end
  end

  return index, newindex
end

-- The metatable of all objects of one type.
local function objectMeta(bind, text, invoke)
  local index, newindex = accessors(bind)
  return {
    __index = index, __newindex = newindex, __call = invoke, __tostring = text,
    __pairs = function(collection) return nextElement, beginLoop(collection) end,
    __concat = function(a, b) return tostring(a) .. tostring(b) end,
    __gc = releaseHandle, __close = rethrow, __metatable = false,
  }
end

-- A type for scripts: it has the static members, and calling it constructs an object.
local function typeTable(bind, new, name)
  local index, newindex = accessors(bind)
  return setmetatable({}, {
    __index = index, __newindex = newindex, __call = function(_, ...) return new(...) end,
    __name = name, __metatable = false,
  })
end

-- CS.Name and CS.Some.Space.Name are types.
local function namespace(path)
  return setmetatable({}, { __index = function(self, name)
    local found = findType(path .. name)
    if found == true then found = namespace(path .. name .. '.') end
    rawset(self, name, found)
    return found
  end })
end
CS = namespace ''

-- Scripts must not access files, processes or native libraries, or load byte code, which can corrupt memory.
local function keep(library, ...)
  local kept = {}
  for _, name in ipairs { ... } do kept[name] = _G[library][name] end
  _G[library], package.loaded[library] = kept, kept
end
keep('os', 'clock', 'date', 'difftime', 'time')
keep('debug', 'traceback')
io, package.loaded.io, dofile, loadfile = nil, nil, nil, nil
package.loadlib, package.searchpath, package.cpath = nil, nil, ''
package.searchers = { package.searchers[1], findModule }

-- Scripts can't have finalizers, because these can't be interrupted.
local setmetatable, rawget = setmetatable, rawget
function _G.setmetatable(table, meta)
  if meta and rawget(meta, '__gc') then error("scripts can't use __gc", 2) end
  return setmetatable(table, meta)
end

-- The message handler of xpcall can't be interrupted either, so it isn't called for the error that stops a script. The
-- message of that error ends with interruptionMark.
local xpcall, type, sub = xpcall, type, string.sub
function _G.xpcall(f, handler, ...)
  return xpcall(f, function(message)
    if type(message) == 'string' and sub(message, -1) == interruptionMark then return message end
    return handler(message)
  end, ...)
end

-- C# must know which coroutine is running to interrupt it.
local create, resume, close, status = coroutine.create, coroutine.resume, coroutine.close, coroutine.status

function coroutine.resume(co, ...)
  enterCoroutine(co)
  return leaveCoroutine(co, resume(co, ...))
end

function coroutine.close(co)
  enterCoroutine(co)
  return leaveCoroutine(co, close(co))
end

local function results(co, ok, ...)
  if ok then return ... end
  if status(co) == 'dead' then coroutine.close(co) end
  error(..., 0)
end

function coroutine.wrap(f)
  local co = create(f)
  return function(...) return results(co, coroutine.resume(co, ...)) end
end

-- Some patterns practically take forever, so these functions use a search that can be interrupted.
local find, gsub, concat, tostring, select = string.find, string.gsub, table.concat, tostring, select
string.find, string.match = findText, matchText

-- An empty match doesn't count at the end of the previous one. Before the first match, previousEnd is nil. The last argument of
-- nextMatch says whether ^ is an anchor: it is in gsub, but not here.
function string.gmatch(text, pattern, from)
  local previousEnd
  local function rememberPosition(start, stop, ...)
    if start then from, previousEnd = stop + 1, stop end
    return ...
  end
  return function() return rememberPosition(nextMatch(text, pattern, from, previousEnd, false)) end
end

local function expand(replacement, whole, ...)
  if not find(replacement, '%', 1, true) then return replacement end
  local captures = { ['%'] = '%', ['0'] = whole }
  for i = 1, select('#', ...) do captures[tostring(i)] = select(i, ...) end
  return (gsub(replacement, '%%(.?)', function(key) return captures[key] or error "invalid use of '%' in a replacement" end))
end

function string.gsub(text, pattern, replacement, maxCount)
  local kind, pieces, count, from, previousEnd = type(replacement), {}, 0, 1, nil
  local function replace(start, stop, ...)
    if not start then return false end
    local whole, value = sub(text, start, stop), nil
    if kind == 'function' then value = replacement(...)
    elseif kind == 'table' then value = replacement[...]
    else value = expand(replacement, whole, ...) end
    pieces[#pieces + 1] = sub(text, from, start - 1)
    pieces[#pieces + 1] = value or whole
    from, previousEnd, count = stop + 1, stop, count + 1
    return sub(pattern, 1, 1) ~= '^'
  end
  while (not maxCount or count < maxCount) and replace(nextMatch(text, pattern, from, previousEnd, true)) do end
  pieces[#pieces + 1] = sub(text, from)
  return concat(pieces), count
end

-- These functions could run forever without allocating memory.
local rep, move, maxElements = string.rep, table.move, 1 << 24

function string.rep(text, count, between)
  return text == '' and (between or '') == '' and '' or rep(text, count, between)
end

function table.move(list, first, last, ...)
  if last - first > maxElements then error('too many elements to move', 2) end
  return move(list, first, last, ...)
end

-- These functions could also run forever, with a list whose __len returns a huge number.
local join = table.concat

function table.concat(list, between, first, last)
  if (last or #list) - (first or 1) > maxElements then error('too many elements to join', 2) end
  return join(list, between, first, last)
end

for _, name in ipairs { 'insert', 'remove', 'sort' } do
  local change = table[name]
  table[name] = function(list, ...)
    if type(list) == 'table' and #list > maxElements then error('too many elements to move', 2) end
    return change(list, ...)
  end
end

function print(...)
  local texts = table.pack(...)
  for i = 1, texts.n do texts[i] = tostring(texts[i]) end
  log(table.concat(texts, '\t'))
end

local load = load
function _G.load(chunk, name, _, ...)
  return load(chunk, name, 't', ...)
end

return objectMeta, typeTable,
  function(table, key) return table[key] end,
  function(table, key, value) table[key] = value end,
  setmetatable,
  next
