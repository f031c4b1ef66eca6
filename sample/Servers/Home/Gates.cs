/*
 * Compares each gate with the players' positions on every tick, and tells clients only when its
 * state flips.
 */
using System.Numerics;

namespace Servers;

/// <summary>Gates open for everybody who is near, and close behind them.</summary>
sealed class Gates(Room room, Structures structures) : RoomSystem
{
    const float Near = 1.8f;

    public override void Tick(double seconds)
    {
        foreach (var gate in structures.All)
        {
            if (!gate.Kind.IsGate)
                continue;
            // One player nearer than 1.8 is enough; at exactly 1.8 the gate closes.
            bool open = room.Players.Any(player => Vector2.Distance(player.PositionAt(room.Now), gate.Position) < Near);
            if (open == gate.IsOpen)
                continue;
            gate.IsOpen = open;
            gate.SendChange();
            gate.SetAnimationState(open ? "open" : "closed");
        }
    }
}
