using System.Text.RegularExpressions;
using Engine;
using Google.Protobuf;

namespace Game;

/// <summary>Makes lines of text of messages, for whoever looks for a fault.</summary>
public interface INetworkLog
{
    /// <param name="name">The name of its class, as in "Client_Role_Move".</param>
    void LogMsg(int id, string name, ByteString body);

    /// <summary>Writes what all of them come to.</summary>
    void ToFile(TextWriter file);

    void Clear();
}

/// <summary>The logs in use.</summary>
public sealed partial class NetworkLog : Singleton<NetworkLog>
{
    /// <summary>Whether this game writes its messages down. Without that none is looked at.</summary>
    public static bool Wanted { get; set; }

    public List<INetworkLog> logInstance { get; } = [Singleton<NL_Client_Role_Move>.Instance];

    /// <summary>
    /// The last step of the start, which scripts may replace: from now on the logs hear every message, and add what they know to
    /// the report of the connections.
    /// </summary>
    public void RegisterLog()
    {
        if (!Wanted)
            return;
        logInstance.Add(new NL_AllNetMsg());
        var counted = Singleton<NetStreamLogger>.Instance;
        counted.LogMsgMonitorCB = LogMsg;
        counted.ToFileCB = file => logInstance.ForEach(log => log.ToFile(file));
    }

    /// <summary>A message arrives also when it can't be written down.</summary>
    void LogMsg(int id, string name, ByteString body)
    {
        try
        {
            foreach (var log in logInstance)
                log.LogMsg(id, name, body);
        }
        catch (Exception e)
        {
            Log.Error($"{name} is not in the logs: {e.Message}");
        }
    }

    /// <summary>Where a log of that name is kept.</summary>
    internal static string PathOf(string name) => Path.Combine(Folders.Persistent, name + ".txt");

    /// <summary>A message as JSON, without what would let its reader play as this player.</summary>
    internal static string Describe(IMessage message) => Secret().Replace(message.ToString()!, "$1\"***\"");

    [GeneratedRegex("""("\w*(?:token|key|open_?id|passw)\w*": )"(?:[^"\\]|\\.)*\x22""", RegexOptions.IgnoreCase)]
    private static partial Regex Secret();
}
