using Google.Protobuf;
using Google.Protobuf.Reflection;
using static Engine.Scripting.Native;

namespace Engine.Scripting;

/// <summary>What writing and reading messages have in common.</summary>
static class ProtobufFields
{
    /// <summary>Refuses what is nested without end, such as a table that holds itself, before the stack overflows.</summary>
    public static void Descend(MessageDescriptor message, nint lua, int depth)
    {
        const int deepest = 100;
        if (depth > deepest || lua_checkstack(lua, 8) == 0)
            throw new InvalidDataException($"{message.Name} is nested too deeply");
    }

    /// <summary>Pushes what a table holds for a field.</summary>
    public static void Push(LuaEnv env, nint lua, int table, FieldDescriptor field)
    {
        env.PushObject(lua, field.Name);
        lua_rawget(lua, table);
    }

    /// <summary>Whether a list is written as one run of numbers.</summary>
    public static bool IsPacked(FieldDescriptor field) =>
        field.IsPacked && WireTypeOf(field) != WireFormat.WireType.LengthDelimited;

    public static WireFormat.WireType WireTypeOf(FieldDescriptor field) => field.FieldType switch
    {
        FieldType.Double => WireFormat.WireType.Fixed64,
        FieldType.Float => WireFormat.WireType.Fixed32,
        FieldType.String or FieldType.Bytes or FieldType.Message => WireFormat.WireType.LengthDelimited,
        _ => WireFormat.WireType.Varint,
    };
}
