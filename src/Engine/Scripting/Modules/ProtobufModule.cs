using Google.Protobuf;
using Google.Protobuf.Reflection;
using static Engine.Scripting.Native;

namespace Engine.Scripting;

/// <summary>The Lua module "pb", which converts protobuf messages to tables and back.</summary>
/// <remarks>
/// <c>encode(name, table)</c> returns the bytes of a message. <c>decode(name, bytes)</c> returns a table, or nil and a message if the
/// bytes are invalid. The package can be omitted from the name. A decoded table has all fields of the schema; only nested messages
/// can be nil. Enum values are numbers. <c>load(text, file)</c> adds the messages of a .proto file, which replace others of the same
/// name. Load the files that it imports first.
/// </remarks>
public sealed class ProtobufModule
{
    readonly LuaEnv env;
    readonly Lazy<List<FileDescriptor>> files;
    readonly Lazy<Dictionary<string, MessageDescriptor>> messages;

    ProtobufModule(LuaEnv env, IEnumerable<FileDescriptor> schemas)
    {
        this.env = env;
        files = new(() => [.. schemas]);
        messages = new(() => ByName(files.Value));
    }

    /// <param name="schemas">
    /// Enumerated when the first message is used. If several messages have the same short name, it means the first one.
    /// </param>
    public static void AddTo(LuaEnv env, IEnumerable<FileDescriptor> schemas)
    {
        var protobuf = new ProtobufModule(env, schemas);
        var module = env.NewTable();
        module["encode"] = env.Function(protobuf.Encode);
        module["decode"] = env.Function(protobuf.Decode);
        module["load"] = env.Function(protobuf.Load);
        env.AddModule("pb", module);
    }

    static Dictionary<string, MessageDescriptor> ByName(IEnumerable<FileDescriptor> schemas)
    {
        MessageDescriptor[] all = [.. schemas.SelectMany(MessagesOf)];
        var names = all.ToDictionary(m => m.FullName);
        foreach (var message in all)
            names.TryAdd(message.Name, message);
        return names;
    }

    static IEnumerable<MessageDescriptor> MessagesOf(FileDescriptor schema)
    {
        static IEnumerable<MessageDescriptor> WithNested(MessageDescriptor message) =>
            message.NestedTypes.SelectMany(WithNested).Prepend(message);

        return schema.MessageTypes.SelectMany(WithNested);
    }

    int Load(LuaEnv _, nint lua)
    {
        string text = env.Read<string>(lua, 1) ?? throw new ArgumentException("argument 1: string expected");
        var schema = new ProtoText(text).Read(env.Read<string>(lua, 2) ?? "script.proto");
        OrderedDictionary<string, ByteString> imports = [];
        for (int i = 0; i < schema.Dependency.Count; i++)
        {
            string name = Path.GetFileName(schema.Dependency[i]);
            var imported = files.Value.Find(file => Path.GetFileName(file.Name) == name)
                ?? throw new ArgumentException($"'{name}' must be loaded first");
            schema.Dependency[i] = imported.Name;
            Add(imported);
        }
        var loaded = FileDescriptor.BuildFromByteStrings([.. imports.Values, schema.ToByteString()])[^1];
        files.Value.Insert(0, loaded); // replaces an older file with the same name
        foreach (var message in MessagesOf(loaded))
            messages.Value[message.FullName] = messages.Value[message.Name] = message;
        return 0;

        // Imported files must come first.
        void Add(FileDescriptor file)
        {
            foreach (var imported in file.Dependencies)
                Add(imported);
            imports.TryAdd(file.Name, file.SerializedData);
        }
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
