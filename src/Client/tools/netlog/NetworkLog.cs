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

/// <summary>The logs in use. Whoever wants them registers them once; without that no message is looked at.</summary>
[NotReplaceable]
public sealed class NetworkLog : Singleton<NetworkLog>
{
    public List<INetworkLog> logInstance { get; } = [Singleton<NL_Client_Role_Move>.Instance];

    /// <summary>From now on they hear every message, and add what they know to the report of the connections.</summary>
    public void RegisterLog()
    {
        var counted = Singleton<NetStreamLogger>.Instance;
        counted.LogMsgMonitorCB = (id, name, body) => logInstance.ForEach(log => log.LogMsg(id, name, body));
        counted.ToFileCB = file => logInstance.ForEach(log => log.ToFile(file));
    }

    /// <summary>Where a log of that name is kept.</summary>
    internal static string PathOf(string name) => Path.Combine(Folders.Persistent, name + ".txt");
}
