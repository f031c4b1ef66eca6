/*
 * Serialises a Lua table as a protobuf message, guided by its descriptor. Encode rejects unknown
 * field names, then pushes the fields' values in order of field number, and Write emits those that
 * aren't nil. WriteValue converts the value on top of the stack and calls Encode for a nested
 * table. Nested messages and packed lists go into a buffer of their own first, because their
 * length must precede their bytes.
 */
using Google.Protobuf;
using Google.Protobuf.Reflection;
using static Engine.Scripting.Native;

namespace Engine.Scripting;

/// <summary>Converts Lua tables to the bytes of protobuf messages.</summary>
readonly struct ProtobufEncoder(LuaEnv env, nint lua)
{
    public ByteString Encode(MessageDescriptor message, int table, int depth = 0)
    {
        ProtobufFields.CheckDepth(message, lua, depth);
        CheckFieldNames(message, table);
        using var content = new MemoryStream();
        using var output = new CodedOutputStream(content);
        foreach (var field in message.Fields.InFieldNumberOrder())
        {
            ProtobufFields.Push(env, lua, table, field);
            // Only nil leaves a field out. Zero and false are written: 0 in an int32 field with
            // number 1 gives the bytes 08 00.
            if (lua_type(lua, -1) != LuaType.Nil)
                Write(output, field, depth);
            Pop(lua, 1);
        }
        return Content(output, content);
    }

    /// <summary>Throws if the table has a field that the message lacks, for example because its name is misspelt.</summary>
    void CheckFieldNames(MessageDescriptor message, int table)
    {
        lua_pushnil(lua);
        while (lua_next(lua, table) != 0)
        {
            // Leaves the key on top, where lua_next expects it in the next round.
            Pop(lua, 1);
            string? name = env.ReadObject(lua, -1)?.ToString();
            if (message.FindFieldByName(name) == null)
                throw new ArgumentException($"{message.Name} has no field '{name}'");
        }
    }

    /// <summary>Writes the value on top of the stack.</summary>
    void Write(CodedOutputStream output, FieldDescriptor field, int depth)
    {
        if (!field.IsRepeated)
        {
            output.WriteTag(field.FieldNumber, ProtobufFields.WireTypeOf(field));
            WriteValue(output, field, depth);
            return;
        }
        if (lua_type(lua, -1) != LuaType.Table)
            throw new ArgumentException($"field '{field.Name}' is a list");
        int length = (int)lua_rawlen(lua, -1);
        // An empty list produces no bytes, not even a tag.
        if (length == 0)
            return;

        // For the list 1, 2, 3 in an int32 field with number 4, the packed form is 22 03 01 02 03
        // and the other 20 01 20 02 20 03.
        bool isPacked = ProtobufFields.IsPacked(field);
        using var content = new MemoryStream();
        using var packed = new CodedOutputStream(content);
        for (int i = 1; i <= length; i++)
        {
            // The list is at -1 here, and the pop at the end of each round puts it back there.
            lua_rawgeti(lua, -1, i);
            if (!isPacked)
                output.WriteTag(field.FieldNumber, ProtobufFields.WireTypeOf(field));
            WriteValue(isPacked ? packed : output, field, depth);
            Pop(lua, 1);
        }
        if (isPacked)
        {
            output.WriteTag(field.FieldNumber, WireFormat.WireType.LengthDelimited);
            output.WriteBytes(Content(packed, content));
        }
    }

    void WriteValue(CodedOutputStream output, FieldDescriptor field, int depth)
    {
        switch (field.FieldType)
        {
            case FieldType.Double: output.WriteDouble(env.Read<double>(lua, -1)); break;
            case FieldType.Float: output.WriteFloat(env.Read<float>(lua, -1)); break;
            case FieldType.Bool: output.WriteBool(env.Read<bool>(lua, -1)); break;
            case FieldType.Int32 or FieldType.Enum: output.WriteInt32(env.Read<int>(lua, -1)); break;
            case FieldType.Int64: output.WriteInt64(env.Read<long>(lua, -1)); break;
            case FieldType.UInt32: output.WriteUInt32(env.Read<uint>(lua, -1)); break;
            case FieldType.UInt64: output.WriteUInt64(env.Read<ulong>(lua, -1)); break;
            case FieldType.SInt32: output.WriteSInt32(env.Read<int>(lua, -1)); break;
            case FieldType.SInt64: output.WriteSInt64(env.Read<long>(lua, -1)); break;
            case FieldType.Fixed32: output.WriteFixed32(env.Read<uint>(lua, -1)); break;
            case FieldType.Fixed64: output.WriteFixed64(env.Read<ulong>(lua, -1)); break;
            case FieldType.SFixed32: output.WriteSFixed32(env.Read<int>(lua, -1)); break;
            case FieldType.SFixed64: output.WriteSFixed64(env.Read<long>(lua, -1)); break;
            // Both types have the same form in the output, a length and the raw bytes, so one call
            // serves them.
            case FieldType.String or FieldType.Bytes: output.WriteBytes(ByteString.CopyFrom(env.Read<byte[]>(lua, -1))); break;
            // A value that isn't a table ends in the error below.
            case FieldType.Message when lua_type(lua, -1) == LuaType.Table:
                // The nested table is on top, so lua_gettop gives its absolute index, which stays
                // valid while Encode pushes more.
                output.WriteBytes(Encode(field.MessageType, lua_gettop(lua), depth + 1));
                break;
            default: throw new ArgumentException($"field '{field.Name}' can't be written");
        }
    }

    static ByteString Content(CodedOutputStream output, MemoryStream content)
    {
        // The output has its own buffer, so the stream can lack bytes until the flush. GetBuffer
        // returns the whole backing array, which can be longer than the content, hence the
        // explicit length.
        output.Flush();
        return ByteString.CopyFrom(content.GetBuffer(), 0, (int)content.Length);
    }
}
