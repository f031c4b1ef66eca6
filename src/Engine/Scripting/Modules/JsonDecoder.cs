/*
 * Parses JSON in one forward pass and builds the matching Lua value directly on the Lua stack.
 * Decode reads the first token, Push turns it into a value and calls itself for nested ones, and
 * PushText handles strings and keys. The reader is passed by reference, so all levels share one
 * position. Null becomes an object and arrays get a metatable, which the encoder recognises.
 */
using System.Buffers;
using System.Text.Json;
using static Engine.Scripting.Native;

namespace Engine.Scripting;

/// <summary>Converts JSON to Lua values.</summary>
sealed class JsonDecoder(LuaEnv env, JsonMarks marks)
{
    public int Decode(LuaEnv _, nint lua)
    {
        if (lua_type(lua, 1) != LuaType.String)
            throw new ArgumentException("argument 1: string expected");
        int top = lua_gettop(lua);
        try
        {
            var reader = new Utf8JsonReader(LuaEnv.ReadBytes(lua, 1));
            reader.Read();
            Push(ref reader, lua);
            reader.Read(); // throws if anything but white space follows
            return 1;
        }
        catch (Exception e) when (e is JsonException or InvalidOperationException)
        {
            // A failure can leave half-built tables on the stack. Resetting the top drops them
            // before nil and the message are pushed.
            lua_settop(lua, top);
            lua_pushnil(lua);
            env.PushObject(lua, e.Message);
            return 2;
        }
    }

    /// <summary>
    /// Expects the reader on the first token of a value and leaves it on the last one, with exactly
    /// one new value on the stack.
    /// </summary>
    void Push(ref Utf8JsonReader reader, nint lua)
    {
        if (lua_checkstack(lua, StackPerLevel) == 0)
            throw new JsonException("too deep");
        switch (reader.TokenType)
        {
            case JsonTokenType.StartObject:
                lua_createtable(lua, 0, 0);
                while (reader.Read() && reader.TokenType != JsonTokenType.EndObject)
                {
                    PushText(ref reader, lua);
                    reader.Read();
                    Push(ref reader, lua);
                    lua_rawset(lua, -3);
                }
                break;
            case JsonTokenType.StartArray:
                lua_createtable(lua, 0, 0);
                env.PushObject(lua, marks.Array);
                lua_setmetatable(lua, -2);
                for (int i = 1; reader.Read() && reader.TokenType != JsonTokenType.EndArray; i++)
                {
                    Push(ref reader, lua);
                    lua_rawseti(lua, -2, i);
                }
                break;
            case JsonTokenType.String:
                PushText(ref reader, lua);
                break;
            case JsonTokenType.Number when reader.TryGetInt64(out long whole):
                lua_pushinteger(lua, whole);
                break;
            // Lua's integers are signed, so numbers above long.MaxValue keep their bits but not
            // their sign: 18446744073709551615 becomes -1.
            case JsonTokenType.Number when reader.TryGetUInt64(out ulong id):
                lua_pushinteger(lua, (long)id);
                break;
            case JsonTokenType.Number:
                lua_pushnumber(lua, reader.GetDouble());
                break;
            case JsonTokenType.Null:
                env.PushObject(lua, marks.Null);
                break;
            default:
                lua_pushboolean(lua, reader.TokenType == JsonTokenType.True ? 1 : 0);
                break;
        }
    }

    static void PushText(ref Utf8JsonReader reader, nint lua)
    {
        if (!reader.ValueIsEscaped)
        {
            LuaEnv.PushBytes(lua, reader.ValueSpan);
            return;
        }
        byte[] plain = ArrayPool<byte>.Shared.Rent(reader.ValueSpan.Length);
        LuaEnv.PushBytes(lua, plain.AsSpan(0, reader.CopyString(plain)));
        ArrayPool<byte>.Shared.Return(plain);
    }
}
