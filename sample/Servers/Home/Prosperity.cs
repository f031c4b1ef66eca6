/*
 * Sums what was paid for the structures at home, and sends the total to players when they enter
 * and to the whole room after changes.
 */
using Tovrin;

namespace Servers;

/// <summary>The worth of a home: the number of items that were paid for its structures.</summary>
sealed class Prosperity(Room room, Structures structures) : RoomSystem
{
    bool isOutdated;

    public override void Start()
    {
        // Only sets a flag, so several changes before the next tick, such as a removal and an
        // addition, cause a single broadcast.
        structures.Changed += () => isOutdated = true;
    }

    public int Value => structures.All.Sum(static structure => Plan.WorthOf(structure.Record.Kind));

    public override void Enter(Player player) => player.Send(ServerMessageID.ServerHomeprosperUpdate, Describe());

    public override void Tick(double seconds)
    {
        if (!isOutdated)
            return;
        isOutdated = false;
        room.Broadcast(ServerMessageID.ServerHomeprosperUpdate, Describe());
    }

    Server_Homeprosper_Update Describe() => new() { Prosper = (uint)Value };
}
