/*
 * Builds a Lua table from the bytes of a protobuf message, guided by its descriptor. Push fills
 * the table with defaults, then reads tags until the input ends, replacing single values and
 * extending lists. PushValue converts one value and calls Push again for a nested message. Both
 * leave their result on top of the Lua stack, from where SetField or ReadList stores it. Fields
 * that the schema lacks are skipped.
 */
using Google.Protobuf;
using Google.Protobuf.Reflection;
using static Engine.Scripting.Native;

namespace Engine.Scripting;

/// <summary>Converts the bytes of protobuf messages to Lua tables.</summary>
readonly struct ProtobufDecoder(LuaEnv env, nint lua)
{
    public void Push(MessageDescriptor message, CodedInputStream input, int depth = 0)
    {
        ProtobufFields.CheckDepth(message, lua, depth);
        lua_createtable(lua, 0, 0);
        // This absolute index stays right while values are pushed above the table.
        int table = lua_gettop(lua);
        foreach (var field in message.Fields.InFieldNumberOrder())
        {
            // A nested message gets no default and stays nil unless the input has it. Defaults for
            // a type that contains itself would never end.
            if (field.IsRepeated || field.FieldType != FieldType.Message)
            {
                PushDefault(field);
                SetField(field, table);
            }
        }

        while (input.ReadTag() is > 0 and var tag)
        {
            var field = message.FindFieldByNumber(WireFormat.GetTagFieldNumber(tag));
            var wireType = WireFormat.GetTagWireType(tag);
            bool isPlain = field != null && ProtobufFields.WireTypeOf(field) == wireType;
            // Lists are accepted in both forms, whatever the schema says: a tag for each element,
            // or one length-delimited block. Strings and messages are length-delimited themselves,
            // so their elements count as plain.
            bool isPacked = !isPlain && field is { IsRepeated: true } && wireType == WireFormat.WireType.LengthDelimited;
            if (field == null || !isPlain && !isPacked)
            {
                input.SkipLastField();
            }
            else if (field.IsRepeated)
            {
                // Fetches the list built so far, so that elements spread over several tags or
                // blocks end up together.
                ProtobufFields.Push(env, lua, table, field);
                ReadList(field, isPacked ? input.ReadBytes().CreateCodedInput() : input, isPacked, depth);
                Pop(lua, 1);
            }
            else
            {
                PushValue(field, input, depth);
                SetField(field, table);
            }
        }
    }

    /// <summary>Adds one element to the list on top of the stack, or all elements if they are packed.</summary>
    void ReadList(FieldDescriptor field, CodedInputStream input, bool isPacked, int depth)
    {
        while (!isPacked || !input.IsAtEnd)
        {
            PushValue(field, input, depth);
            // The list is at -2, below the new value, and its length plus one is the next free
            // index.
            lua_rawseti(lua, -2, (long)lua_rawlen(lua, -2) + 1);
            if (!isPacked)
                break;
        }
    }

    void PushValue(FieldDescriptor field, CodedInputStream input, int depth)
    {
        switch (field.FieldType)
        {
            case FieldType.Double: lua_pushnumber(lua, input.ReadDouble()); break;
            case FieldType.Float: lua_pushnumber(lua, input.ReadFloat()); break;
            case FieldType.Bool: lua_pushboolean(lua, input.ReadBool() ? 1 : 0); break;
            case FieldType.Int32 or FieldType.Enum: lua_pushinteger(lua, input.ReadInt32()); break;
            case FieldType.Int64: lua_pushinteger(lua, input.ReadInt64()); break;
            case FieldType.UInt32: lua_pushinteger(lua, input.ReadUInt32()); break;
            // Lua's integers are signed, so the largest value, 18446744073709551615, becomes -1
            // with the same bits.
            case FieldType.UInt64: lua_pushinteger(lua, (long)input.ReadUInt64()); break;
            case FieldType.SInt32: lua_pushinteger(lua, input.ReadSInt32()); break;
            case FieldType.SInt64: lua_pushinteger(lua, input.ReadSInt64()); break;
            case FieldType.Fixed32: lua_pushinteger(lua, input.ReadFixed32()); break;
            case FieldType.Fixed64: lua_pushinteger(lua, (long)input.ReadFixed64()); break;
            case FieldType.SFixed32: lua_pushinteger(lua, input.ReadSFixed32()); break;
            case FieldType.SFixed64: lua_pushinteger(lua, input.ReadSFixed64()); break;
            case FieldType.String or FieldType.Bytes: LuaEnv.PushBytes(lua, input.ReadBytes().Span); break;
            // The nested bytes get an input of their own, so the inner Push stops at their end.
            case FieldType.Message: Push(field.MessageType, input.ReadBytes().CreateCodedInput(), depth + 1); break;
            default: throw new ArgumentException($"field '{field.Name}' can't be read");
        }
    }

    void PushDefault(FieldDescriptor field)
    {
        // This must be tested first: a repeated string starts as an empty list, not as an empty
        // string.
        if (field.IsRepeated)
            lua_createtable(lua, 0, 0);
        else if (field.FieldType is FieldType.String or FieldType.Bytes)
            LuaEnv.PushBytes(lua, []);
        else if (field.FieldType == FieldType.Bool)
            lua_pushboolean(lua, 0);
        else if (field.FieldType is FieldType.Double or FieldType.Float)
            lua_pushnumber(lua, 0);
        else
            lua_pushinteger(lua, 0);
    }

    /// <summary>Pops a value off the stack and stores it in the table.</summary>
    void SetField(FieldDescriptor field, int table)
    {
        env.PushObject(lua, field.Name);
        // Swaps name and value, because lua_rawset expects the key below the value.
        lua_rotate(lua, -2, 1);
        lua_rawset(lua, table);
    }
}
