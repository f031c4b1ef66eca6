using System.Diagnostics;
using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>What goes on in a room by itself while players are there: the hour, and those who live in it.</summary>
sealed class RoomLife(Hour hour, Lazy<Terrain> terrain)
{
    readonly Stopwatch time = new();
    readonly HashSet<Peer> players = [];
    Task<Inhabitants>? settling;
    double last;

    /// <summary>Walkers stop where they should to the width of a foot.</summary>
    public static TimeSpan Beat { get; } = TimeSpan.FromMilliseconds(50);

    Inhabitants Inhabitants => settling!.Result;

    /// <summary>Somebody is on the way here. Until the first one comes, nobody lives in the room.</summary>
    public void Expect() => settling ??= Task.Run(() => new Inhabitants(terrain.Value));

    public void Enter(Peer peer, RoleRecord role)
    {
        Expect();
        Inhabitants.Enter(peer, Walk(role.X, role.Z, 0, 0));
        players.Add(peer);
        time.Start();
        TellHour(peer);
    }

    public void Move(Peer peer, Client_Role_Move move)
    {
        if (players.Contains(peer))
            Inhabitants.Move(peer, Walk(move.X, move.Z, move.Direction / 100, move.IsIdle ? 0 : Room.WalkSpeed));
    }

    public void Leave(Peer peer)
    {
        if (!players.Remove(peer))
            return;
        Inhabitants.Leave(peer);
        if (players.Count > 0)
            return;
        time.Stop();
        hour.Save();
    }

    public void Live()
    {
        if (players.Count == 0)
            return;
        double now = time.Elapsed.TotalSeconds;
        if (hour.Pass(now - last))
        {
            foreach (var player in players)
                TellHour(player);
        }
        last = now;
        Inhabitants.Live(now, hour.Phase == day_night_type.Night);
    }

    void TellHour(Peer player)
    {
        player.Send(ServerMessageID.ServerDayChangeNtf, hour.Describe(DateTimeOffset.UtcNow));
        player.Send(
            ServerMessageID.ServerWorldMoistureNtf, new Server_World_Moisture_Ntf { WorldMoisture = hour.DescribeWeather() });
    }

    Walk Walk(int x, int z, int turn, int speed) => new(new Vector2(x, z) / 100, time.Elapsed.TotalSeconds, turn, speed);
}
