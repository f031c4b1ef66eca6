/*
 * Turns the Lua value at index 1 into JSON and pushes the text as a string. Write picks the JSON
 * form by Lua type and hands tables to WriteTable, which calls Write again for each element.
 * IsArray chooses between array and object by the table's keys, and by its metatable if the length
 * is 0. Write and the methods below it leave the stack as they found it unless they throw. Calls
 * share one output buffer, so each starts by resetting it.
 */
using System.Buffers;
using System.Globalization;
using System.Text.Encodings.Web;
using System.Text.Json;
using static Engine.Scripting.Native;

namespace Engine.Scripting;

/// <summary>Writes Lua values as JSON.</summary>
sealed class JsonEncoder(LuaEnv env, JsonMarks marks)
{
    static readonly JsonWriterOptions options = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    readonly ArrayBufferWriter<byte> text = new();

    public int Encode(LuaEnv _, nint lua)
    {
        // Also drops what an earlier call wrote before it threw. The buffer keeps its memory for
        // reuse.
        text.ResetWrittenCount();
        // The writer holds output back until it is flushed or disposed, so this block must end
        // before the text is read.
        using (var writer = new Utf8JsonWriter(text, options))
            Write(writer, lua, index: 1);
        LuaEnv.PushBytes(lua, text.WrittenSpan);
        return 1;
    }

    void Write(Utf8JsonWriter writer, nint lua, int index)
    {
        var type = lua_type(lua, index);
        switch (type)
        {
            case LuaType.None or LuaType.Nil:
                writer.WriteNullValue();
                break;
            case LuaType.Boolean:
                writer.WriteBooleanValue(lua_toboolean(lua, index) != 0);
                break;
            case LuaType.Number when IsInteger(lua, index, out long whole):
                writer.WriteNumberValue(whole);
                break;
            case LuaType.Number:
                writer.WriteNumberValue(env.Read<double>(lua, index));
                break;
            case LuaType.String:
                writer.WriteStringValue(LuaEnv.ReadBytes(lua, index));
                break;
            case LuaType.Table:
                // WriteTable pushes keys and values, which would shift a relative index such as
                // -1, so it needs an absolute one.
                WriteTable(writer, lua, lua_absindex(lua, index));
                break;
            case LuaType.UserData when env.ReadObject(lua, index) == marks.Null:
                writer.WriteNullValue();
                break;
            default:
                throw new ArgumentException($"a {type.ToString().ToLowerInvariant()} can't be written as JSON");
        }
    }

    void WriteTable(Utf8JsonWriter writer, nint lua, int table)
    {
        if (lua_checkstack(lua, StackPerLevel) == 0)
            throw new ArgumentException("the table is too deep for JSON");
        if (IsArray(lua, table, out int length))
        {
            writer.WriteStartArray();
            // A hole is written as null: if Lua gives {1, 2, nil, 4} the length 4, the result is
            // [1,2,null,4].
            for (int i = 1; i <= length; i++)
            {
                lua_rawgeti(lua, table, i);
                Write(writer, lua, -1);
                Pop(lua, 1);
            }
            writer.WriteEndArray();
            return;
        }

        writer.WriteStartObject();
        lua_pushnil(lua);
        while (lua_next(lua, table) != 0)
        {
            // Reading a number as a string would change the key, and lua_next would fail.
            if (IsInteger(lua, -2, out long number))
                writer.WritePropertyName(number.ToString(CultureInfo.InvariantCulture));
            else if (lua_type(lua, -2) == LuaType.String)
                writer.WritePropertyName(LuaEnv.ReadBytes(lua, -2));
            else
                throw new ArgumentException("the keys of a table must be texts or whole numbers for JSON");
            Write(writer, lua, -1);
            // Pops only the value, because lua_next needs the key to find the next one.
            Pop(lua, 1);
        }
        writer.WriteEndObject();
    }

    /// <summary>Whether the keys of a table are 1 to its length. An empty table is an array only if it is marked as one.</summary>
    bool IsArray(nint lua, int table, out int length)
    {
        length = (int)lua_rawlen(lua, table);
        // An unmarked empty table becomes {}, a marked one []. A table with only the key x also
        // has length 0, but becomes an object even if it is marked.
        if (length == 0)
            return IsMarked(lua, table) && !HasOtherKeys(lua, table, length: 0);
        return !HasOtherKeys(lua, table, length);
    }

    bool IsMarked(nint lua, int table)
    {
        if (lua_getmetatable(lua, table) == 0)
            return false;
        bool marked = env.ReadObject(lua, -1) == marks.Array;
        Pop(lua, 1);
        return marked;
    }

    /// <summary>Whether a table has keys other than the integers from 1 to the length.</summary>
    static bool HasOtherKeys(nint lua, int table, int length)
    {
        lua_pushnil(lua);
        while (lua_next(lua, table) != 0)
        {
            Pop(lua, 1);
            if (!IsInteger(lua, -1, out long key) || key < 1 || key > length)
            {
                // At the end of a table, lua_next pops the key itself. An early exit must do so
                // here to keep the stack balanced.
                Pop(lua, 1);
                return true;
            }
        }
        return false;
    }

    /// <summary>
    /// Tests the stored type without converting anything: 3 is an integer, but 3.0 and the string
    /// "3" aren't.
    /// </summary>
    static unsafe bool IsInteger(nint lua, int index, out long value)
    {
        bool isInteger = lua_isinteger(lua, index) != 0;
        value = isInteger ? lua_tointegerx(lua, index, null) : 0;
        return isInteger;
    }
}
