using Google.Protobuf;

namespace Game;

/// <summary>Maps message classes to their ids and parsers.</summary>
/// <remarks>
/// Sent and received messages can have the same id. Register sent messages first: the last class registered for an id is used to parse
/// received messages.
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

    /// <summary>Registers a message that is only sent.</summary>
    public void RegisterClient2ServerCmd<T>(uint id) where T : IMessage<T> => ids[typeof(T)] = id;

    /// <returns>0 if the class isn't registered.</returns>
    public uint GetCmdIDByType(Type type) => ids.GetValueOrDefault(type);

    public bool TryGetCmdIDByType(Type type, out uint id) => ids.TryGetValue(type, out id);

    public Type? GetTypeByCmdID(uint id) => types.GetValueOrDefault(id);

    public bool HasCmdID(uint id) => types.ContainsKey(id);

    public bool HasCmdID(Type type) => ids.ContainsKey(type);

    public MessageParser<T>? GetParseByType<T>() where T : IMessage<T> =>
        ids.TryGetValue(typeof(T), out uint id) ? parsers.GetValueOrDefault(id) as MessageParser<T> : null;
}
