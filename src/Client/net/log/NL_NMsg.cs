/*
 * Keeps a text file for one message class: each matching message is appended as a line with a time
 * stamp and JSON. NetworkLog calls the LogMsg that takes raw bytes; it filters by id and side,
 * parses the body and passes the result to the typed overload, which a subclass can override. The
 * id is looked up once, at construction, by turning the class name into the name of an enum
 * member.
 */
using System.Text;
using Engine;
using Google.Protobuf;
using Tovrin;

namespace Game;

/// <summary>Logs messages of a single class as JSON.</summary>
[NotReplaceable]
[ForScripts]
public class NL_NMsg<T> : INetworkLog where T : IMessage<T>, new()
{
    const string Line = "=========================";
    const string FromClient = "Client_";
    const string FromServer = "Server_";

    readonly MessageParser<T> msgParser = new(static () => new T());
    readonly string msgPath = NetworkLog.PathOf(typeof(T).Name);

    /// <summary>
    /// Initializers run before this body, so Clear already has msgPath and MsgName. Each new
    /// instance overwrites the file of an earlier one.
    /// </summary>
    public NL_NMsg() => Clear();

    /// <summary>0 if the class is only used inside other messages.</summary>
    public int ID { get; } = GetMsgID(typeof(T).Name);

    public string MsgName { get; } = typeof(T).Name;

    /// <summary>Converts a message name to that of its id: "Client_Role_Move" becomes "ClientRoleMove".</summary>
    public static string ProtoName2Enum(string name)
    {
        var result = new StringBuilder();
        // Counts as a non-letter, so that the first letter becomes upper case.
        char before = '_';
        foreach (char letter in name)
        {
            if (char.IsLetterOrDigit(letter))
            {
                // Looks at the previous character as it was in the input, not as it was written:
                // "Client_HTTPMove" becomes "ClientHttpmove", because the M follows an upper-case
                // P.
                result.Append(
                    !char.IsLetter(before) ? char.ToUpperInvariant(letter)
                    : char.IsUpper(before) ? char.ToLowerInvariant(letter)
                    : letter);
            }
            before = letter;
        }
        return result.ToString();
    }

    public void LogMsg(int id, string name, ByteString body)
    {
        // Ids come from two separate enums, so the side must match as well as the number.
        if (id == ID && (BothStartWith(name, FromClient) || BothStartWith(name, FromServer)))
            LogMsg(msgParser.ParseFrom(body));
    }

    public virtual void LogMsg(T message) => File.AppendAllText(msgPath, $"[{Clock.Now.Ticks}]:{NetworkLog.Describe(message)}\n");

    public void ToFile(TextWriter file) { }

    public void Clear() => File.WriteAllText(msgPath, $"{Line}\n{MsgName}\n{Line}\n");

    static int GetMsgID(string name) =>
        name.StartsWith(FromClient, StringComparison.Ordinal) ? GetEnumID<ClientMessageID>(name)
        : name.StartsWith(FromServer, StringComparison.Ordinal) ? GetEnumID<ServerMessageID>(name)
        : 0;

    /// <summary>
    /// A name without a member in the enum gives 0 instead of an exception.
    /// </summary>
    static int GetEnumID<TIds>(string name) where TIds : struct, Enum =>
        Enum.TryParse<TIds>(ProtoName2Enum(name), out var id) ? Convert.ToInt32(id) : 0;

    bool BothStartWith(string name, string side) =>
        name.StartsWith(side, StringComparison.Ordinal) && MsgName.StartsWith(side, StringComparison.Ordinal);
}
