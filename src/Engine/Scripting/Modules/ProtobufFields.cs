using Google.Protobuf;
using Google.Protobuf.Reflection;
using static Engine.Scripting.Native;

namespace Engine.Scripting;

static class ProtobufFields
{
    /// <summary>
    /// Throws if messages are nested too deeply, for example because a table contains itself. Otherwise, the stack would
    /// overflow.
    /// </summary>
    public static void CheckDepth(MessageDescriptor message, nint lua, int depth)
    {
        const int deepest = 100;
        if (depth > deepest || lua_checkstack(lua, StackPerLevel) == 0)
            throw new InvalidDataException($"{message.Name} is nested too deeply");
    }

    /// <summary>Pushes the value of a field in a table.</summary>
    public static void Push(LuaEnv env, nint lua, int table, FieldDescriptor field)
    {
        env.PushObject(lua, field.Name);
        lua_rawget(lua, table);
    }

    public static bool IsPacked(FieldDescriptor field) =>
        field.IsPacked && WireTypeOf(field) != WireFormat.WireType.LengthDelimited;

    public static WireFormat.WireType WireTypeOf(FieldDescriptor field) => field.FieldType switch
    {
        FieldType.Double or FieldType.Fixed64 or FieldType.SFixed64 => WireFormat.WireType.Fixed64,
        FieldType.Float or FieldType.Fixed32 or FieldType.SFixed32 => WireFormat.WireType.Fixed32,
        FieldType.String or FieldType.Bytes or FieldType.Message => WireFormat.WireType.LengthDelimited,
        _ => WireFormat.WireType.Varint,
    };
}
