using System.Text.RegularExpressions;
using Engine;
using Google.Protobuf;

namespace Game;

/// <summary>Logs messages, to find errors.</summary>
[ForScripts]
public interface INetworkLog
{
    /// <param name="name">The name of the message's class, such as "Client_Role_Move".</param>
    void LogMsg(int id, string name, ByteString body);

    /// <summary>Writes a summary.</summary>
    void ToFile(TextWriter file);

    void Clear();
}

/// <summary>Holds the active message logs.</summary>
[ForScripts]
public sealed partial class NetworkLog : Singleton<NetworkLog>
{
    /// <summary>Whether messages are logged.</summary>
    public static bool Enabled { get; set; }

    public List<INetworkLog> logInstance { get; } = [Singleton<NL_Client_Role_Move>.Instance];

    /// <summary>
    /// Passes all messages to the logs from now on, and adds the logs' summaries to the report of <see cref="NetStreamLogger"/>. Called
    /// when the game has started. Scripts can replace it.
    /// </summary>
    public void RegisterLog()
    {
        if (!Enabled)
            return;
        logInstance.Add(new NL_AllNetMsg());
        var logger = Singleton<NetStreamLogger>.Instance;
        logger.LogMsgMonitorCB = LogMsg;
        logger.ToFileCB = file => logInstance.ForEach(log => log.ToFile(file));
    }

    /// <summary>A failing log must not affect the handling of messages.</summary>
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

    internal static string PathOf(string name) => Path.Combine(Folders.Persistent, name + ".txt");

    /// <summary>Returns a message as JSON, without tokens and passwords.</summary>
    internal static string Describe(IMessage message) => Secret().Replace(message.ToString()!, "$1\"***\"");

    [GeneratedRegex("""("\w*(?:token|key|open_?id|passw)\w*": )"(?:[^"\\]|\\.)*\x22""", RegexOptions.IgnoreCase)]
    private static partial Regex Secret();
}
