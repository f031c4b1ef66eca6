using System.Numerics;
using Engine;
using Google.Protobuf;
using Tovrin;

namespace Game;

/// <summary>Measures how far the player has moved, and when.</summary>
[NotReplaceable]
[ForScripts]
public sealed class NL_Client_Role_Move : INetworkLog
{
    Vector3? beforePos;

    public double Distance { get; set; }

    /// <summary>The game time of each step.</summary>
    public List<float> TimeStamp { get; } = [];

    public void LogMsg(int id, string name, ByteString body)
    {
        // A message from the server has the same id.
        if (id != (int)ClientMessageID.ClientRoleMove || !name.StartsWith("Client", StringComparison.Ordinal))
            return;
        var move = Client_Role_Move.Parser.ParseFrom(body);
        var position = new Vector3(move.X, move.Y, move.Z) / 100;
        if (beforePos is { } before)
            Distance += Vector3.Distance(before, position);
        beforePos = position;
        TimeStamp.Add((float)Clock.GameTime);
    }

    public void ToFile(TextWriter file)
    {
        file.WriteLine($"角色移动总距离：{Distance}"); // "How far the player has moved"
        file.WriteLine("角色移动时间戳"); // "The times of the steps"
        foreach (float time in TimeStamp)
            file.WriteLine($"Time:[{time}]s");
    }

    public void Clear()
    {
        beforePos = null;
        Distance = 0;
        TimeStamp.Clear();
    }
}
