-- The Lua side of the bridge between scripts and C#. LuaEnv.cs passes these arguments, and BridgeHelpers.cs describes the functions
-- that this file returns. Members that scripts have used are cached, so that later uses don't call C# to find them.
local findType, findModule, releaseHandle, beginLoop, nextElement, log, handles = ...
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
