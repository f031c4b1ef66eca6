/*
 * Appends each message to a text file as it arrives, so the shared report gets nothing from here.
 * A message's name selects the generated class whose parser decodes the body, and that parser is
 * cached for later messages. Creating an instance empties the file.
 */
using Engine;
using Google.Protobuf;
using Google.Protobuf.Reflection;
using Tovrin;

namespace Game;

/// <summary>Logs all messages as JSON.</summary>
[NotReplaceable]
[ForScripts]
public sealed class NL_AllNetMsg : INetworkLog
{
    /// <summary>
    /// Gives names as the .proto file spells them; the C# enum member ClientRoleMove, for example,
    /// differs from its class Client_Role_Move.
    /// </summary>
    static readonly EnumDescriptor sentIds =
        MessageDefineReflection.Descriptor.FindTypeByName<EnumDescriptor>(nameof(ClientMessageID));

    readonly Dictionary<string, MessageParser> parserLookup = [];
    readonly string msgPath = NetworkLog.PathOf("AllNetworkMsg");

    public NL_AllNetMsg() => Clear();

    public void LogMsg(int id, string name, ByteString body)
    {
        // For messages from scripts, the name is only the id.
        if (char.IsAsciiDigit(name[0]))
            name = sentIds.FindValueByNumber(id).Name;
        var now = Clock.Now;
        // The parts aren't padded: 9:05:03 and 7 ms becomes [9:5:3:7].
        string time = $"[{now.Hour}:{now.Minute}:{now.Second}:{now.Millisecond}]";
        string message = NetworkLog.Describe(CreateOrGetParser(name).ParseFrom(body));
        File.AppendAllText(msgPath, $"{time}-[{name}]:{message}\n");
    }

    public void ToFile(TextWriter file) { }

    public void Clear() => File.WriteAllText(msgPath, "");

    public MessageParser CreateOrGetParser(string name)
    {
        if (parserLookup.TryGetValue(name, out var parser))
            return parser;
        // The name must match the class exactly, including case. An unknown name ends in the
        // exception below and isn't cached.
        object? found = typeof(MsgHead).Assembly.GetType("Tovrin." + name)?.GetProperty("Parser")?.GetValue(null);
        return parserLookup[name] = found as MessageParser ?? throw new ArgumentException($"There is no message {name}", nameof(name));
    }
}
