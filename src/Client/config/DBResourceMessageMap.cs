using Google.Protobuf;

namespace Game;

/// <summary>Knows the config tables by the type of their list message and by their id, and how each is read.</summary>
public sealed class DBResourceMessageMap
{
    readonly Dictionary<Type, string> mTypeToCmdIDMap = [];
    readonly Dictionary<string, Type> mCmdIDToTypeMap = [];
    readonly Dictionary<string, MessageParser> mCmdIDToParserMap = [];

    public void RegisterCmd<T>(string id, MessageParser<T> parser) where T : IMessage<T>
    {
        mTypeToCmdIDMap[typeof(T)] = id;
        mCmdIDToTypeMap[id] = typeof(T);
        mCmdIDToParserMap[id] = parser;
    }

    /// <summary>An empty text when there is no such table.</summary>
    public string GetCmdIDByType(Type type) => mTypeToCmdIDMap.GetValueOrDefault(type, "");

    public string GetCmdIDByType<T>() => GetCmdIDByType(typeof(T));

    public bool TryGetCmdIDByType(Type type, out string? id) => mTypeToCmdIDMap.TryGetValue(type, out id);

    public bool TryGetCmdIDByType<T>(out string? id) => TryGetCmdIDByType(typeof(T), out id);

    public Type? GetTypeByCmdID(string id) => mCmdIDToTypeMap.GetValueOrDefault(id);

    public bool TryGetTypeByCmdID(string id, out Type? type) => mCmdIDToTypeMap.TryGetValue(id, out type);

    public MessageParser? GetParseByCmdId(string id) => mCmdIDToParserMap.GetValueOrDefault(id);

    public MessageParser<T>? GetParseByType<T>() where T : IMessage<T> =>
        (MessageParser<T>?)GetParseByCmdId(GetCmdIDByType<T>());

    public bool HasCmdID(string id) => mCmdIDToTypeMap.ContainsKey(id);

    public bool HasCmdID(Type type) => mTypeToCmdIDMap.ContainsKey(type);
}
