using System.Numerics;
using Google.Protobuf;
using Tovrin;

namespace Servers;

/// <summary>Somebody or something in a room. Players see it while they are near.</summary>
public abstract class Thing
{
    /// <summary>By which clients know it.</summary>
    public uint Number { get; internal set; }

    /// <summary>Who sees it now.</summary>
    public List<Player> Viewers { get; } = [];

    /// <param name="now">As <see cref="Room.Now"/>.</param>
    public abstract Vector2 PlaceAt(double now);

    /// <summary>Tells a player's client of it, who comes near.</summary>
    public abstract void Show(Player viewer, double now);

    /// <summary>Tells all who see it.</summary>
    public void Tell(ServerMessageID what, IMessage message)
    {
        foreach (var viewer in Viewers)
            viewer.Send(what, message);
    }
}
