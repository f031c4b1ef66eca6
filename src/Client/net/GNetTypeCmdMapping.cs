using Google.Protobuf;

namespace Game;

/// <summary>Which message class goes with which id, and how it is parsed.</summary>
/// <remarks>
/// Ids of sent and received messages overlap. Register what is sent first: under a shared number the later one stays,
/// and that must be the one that is received. Each class keeps its own number for sending.
/// </remarks>
[NotReplaceable]
public sealed class GNetTypeCmdMapping
{
    readonly Dictionary<Type, uint> ids = [];
    readonly Dictionary<uint, Type> types = [];
    readonly Dictionary<uint, MessageParser> parsers = [];

    public void RegisterCmd<T>(uint id, MessageParser<T> parser) where T : IMessage<T>
    {
        ids[typeof(T)] = id;
        types[id] = typeof(T);
        parsers[id] = parser;
    }

    public void RegisterServer2ClientCmd<T>(uint id, MessageParser<T> parser) where T : IMessage<T> => RegisterCmd(id, parser);

    /// <summary>For a message that is only sent.</summary>
    public void RegisterClient2ServerCmd<T>(uint id) where T : IMessage<T> => ids[typeof(T)] = id;

    /// <returns>0 for a class that is not registered.</returns>
    public uint GetCmdIDByType(Type type) => ids.GetValueOrDefault(type);

    public bool TryGetCmdIDByType(Type type, out uint id) => ids.TryGetValue(type, out id);

    public Type? GetTypeByCmdID(uint id) => types.GetValueOrDefault(id);

    public bool HasCmdID(uint id) => types.ContainsKey(id);

    public bool HasCmdID(Type type) => ids.ContainsKey(type);

    public MessageParser<T>? GetParseByType<T>() where T : IMessage<T> =>
        ids.TryGetValue(typeof(T), out uint id) ? parsers.GetValueOrDefault(id) as MessageParser<T> : null;
}
