using Google.Protobuf;
using Google.Protobuf.Reflection;
using static Engine.Scripting.Native;

namespace Engine.Scripting;

/// <summary>The module "pb": protobuf messages as Lua tables, whose fields are named as in the schema.</summary>
/// <remarks>
/// <c>encode(name, table)</c> gives the bytes of a message. <c>decode(name, bytes)</c> gives a table, or nil and the reason when
/// the bytes are no such message. Names may leave out the package. A decoded table holds every field; only messages can be
/// absent. Enumeration values are numbers.
/// </remarks>
public sealed class ProtobufModule
{
    readonly LuaEnv env;
    readonly Lazy<Dictionary<string, MessageDescriptor>> messages;

    ProtobufModule(LuaEnv env, IEnumerable<FileDescriptor> schemas)
    {
        this.env = env;
        messages = new(() => ByName(schemas));
    }

    /// <param name="env">The environment that gets the module.</param>
    /// <param name="schemas">Looked at with the first message. Of messages with the same short name the first one has it.</param>
    public static void AddTo(LuaEnv env, IEnumerable<FileDescriptor> schemas)
    {
        var protobuf = new ProtobufModule(env, schemas);
        var module = env.NewTable();
        module["encode"] = env.Function(protobuf.Encode);
        module["decode"] = env.Function(protobuf.Decode);
        env.AddModule("pb", module);
    }

    static Dictionary<string, MessageDescriptor> ByName(IEnumerable<FileDescriptor> schemas)
    {
        static IEnumerable<MessageDescriptor> WithNested(MessageDescriptor message) =>
            message.NestedTypes.SelectMany(WithNested).Prepend(message);

        MessageDescriptor[] all = [.. schemas.SelectMany(s => s.MessageTypes).SelectMany(WithNested)];
        var names = all.ToDictionary(m => m.FullName);
        foreach (var message in all)
            names.TryAdd(message.Name, message);
        return names;
    }

    int Encode(LuaEnv _, nint lua)
    {
        var message = Message(lua);
        if (lua_type(lua, 2) != LuaType.Table)
            throw new ArgumentException("argument 2: a table expected");
        LuaEnv.PushBytes(lua, new ProtobufEncoder(env, lua).Encode(message, 2).Span);
        return 1;
    }

    int Decode(LuaEnv _, nint lua)
    {
        var message = Message(lua);
        byte[] bytes = env.Read<byte[]>(lua, 2) ?? throw new ArgumentException("argument 2: bytes expected");
        int top = lua_gettop(lua);
        try
        {
            new ProtobufDecoder(env, lua).Push(message, new CodedInputStream(bytes));
            return 1;
        }
        catch (Exception e) when (e is InvalidProtocolBufferException or InvalidDataException)
        {
            lua_settop(lua, top);
            lua_pushnil(lua);
            env.PushObject(lua, e.Message);
            return 2;
        }
    }

    MessageDescriptor Message(nint lua)
    {
        string name = env.Read<string>(lua, 1) ?? "";
        return messages.Value.GetValueOrDefault(name) ?? throw new ArgumentException($"there is no message '{name}'");
    }
}
