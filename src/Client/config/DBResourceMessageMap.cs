using Google.Protobuf;

namespace Game;

/// <summary>Finds a config table's id, its message class and its parser.</summary>
public sealed class DBResourceMessageMap
{
    readonly Dictionary<Type, string> typeToCmdIDMap = [];
    readonly Dictionary<string, Type> cmdIDToTypeMap = [];
    readonly Dictionary<string, MessageParser> cmdIDToParserMap = [];

    public void RegisterCmd<T>(string id, MessageParser<T> parser) where T : IMessage<T>
    {
        typeToCmdIDMap[typeof(T)] = id;
        cmdIDToTypeMap[id] = typeof(T);
        cmdIDToParserMap[id] = parser;
    }

    /// <summary>Returns an empty string if there is no such table.</summary>
    public string GetCmdIDByType(Type type) => typeToCmdIDMap.GetValueOrDefault(type, "");

    public string GetCmdIDByType<T>() => GetCmdIDByType(typeof(T));

    public bool TryGetCmdIDByType(Type type, out string? id) => typeToCmdIDMap.TryGetValue(type, out id);

    public bool TryGetCmdIDByType<T>(out string? id) => TryGetCmdIDByType(typeof(T), out id);

    public Type? GetTypeByCmdID(string id) => cmdIDToTypeMap.GetValueOrDefault(id);

    public bool TryGetTypeByCmdID(string id, out Type? type) => cmdIDToTypeMap.TryGetValue(id, out type);

    public MessageParser? GetParseByCmdId(string id) => cmdIDToParserMap.GetValueOrDefault(id);

    public MessageParser<T>? GetParseByType<T>() where T : IMessage<T> =>
        (MessageParser<T>?)GetParseByCmdId(GetCmdIDByType<T>());

    public bool HasCmdID(string id) => cmdIDToTypeMap.ContainsKey(id);

    public bool HasCmdID(Type type) => typeToCmdIDMap.ContainsKey(type);
}
