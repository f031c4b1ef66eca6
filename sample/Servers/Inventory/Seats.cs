/*
 * Tracks which player sits where, in two places that must agree: the dictionary here and the
 * sitter ids in each structure. Take and GetUp change both, and SetSitter tells clients. Being
 * hit, leaving, walking, being busy or losing the structure all end in GetUp.
 */
using Tovrin;

namespace Servers;

/// <summary>Players sit on benches and chairs, and lie in beds. They get up when they walk, do something or are hit.</summary>
sealed class Seats(Room room, PlayerActions actions, Vitals vitals) : RoomSystem
{
    readonly Dictionary<Player, Seat> taken = [];

    public override void Start()
    {
        // Clients count the seats of a bench from 1.
        actions.On(Com_Actions.Sitdown, (player, entity, request) => Take(player, entity, index: request.Extra - 1, "sit_loop"));
        vitals.Struck += GetUp;
    }

    /// <summary>
    /// PlayLoop is sent just once, on sitting down, so the description has to carry the loop as
    /// well.
    /// </summary>
    public override void Describe(Player player, Common_Creature figure)
    {
        if (taken.TryGetValue(player, out var seat))
            figure.Animupdate.Playlist.Add(new AnimState_Play { Animname = seat.Animation, Isloop = true });
    }

    public override void Leave(Player player) => GetUp(player);

    public override void Tick(double seconds)
    {
        // Loops over a copy, because GetUp removes entries from the dictionary.
        room.ForEach(taken.ToArray(), entry =>
        {
            var (player, seat) = entry;
            bool seatExists = room.Find(seat.Structure.Id) != null;
            // A walk counts only if it is newer than the seat: with a seat since 10.0, one since
            // 9.5 is ignored and one since 10.2 ends the sitting.
            if (seatExists && player.Walk.Since <= seat.Since && !actions.IsBusy(player))
                return;
            GetUp(player);
            // Stops the sitting loop, which would otherwise go on without a seat.
            if (!seatExists)
                PlayLoop(player, "idle_loop");
        });
    }

    /// <returns>False if there is no such seat, or if it is taken.</returns>
    public bool Take(Player player, Entity entity, int index, string animation)
    {
        // All checks come before GetUp, so a refused request leaves the player in their present
        // seat. Extra 0 arrives here as index -1.
        if (entity is not Structure structure || index < 0 || index >= structure.Sitters.Length || structure.Sitters[index] != 0)
            return false;
        // Frees the former seat while its entry still exists; overwriting the entry first would
        // leave that seat occupied.
        GetUp(player);
        taken[player] = new Seat(structure, index, room.Now, animation);
        SetSitter(taken[player], player.Id);
        PlayLoop(player, animation);
        return true;
    }

    /// <summary>
    /// Does nothing for players who aren't seated, so callers needn't check.
    /// </summary>
    public void GetUp(Player player)
    {
        if (taken.Remove(player, out var seat))
            SetSitter(seat, 0);
    }

    static void SetSitter(Seat seat, uint sitter)
    {
        seat.Structure.Sitters[seat.Index] = sitter;
        seat.Structure.BroadcastToOthers(ServerMessageID.ServerPropChange, new Server_Prop_Change
        {
            Prop = new Server_Prop { ObjId = seat.Structure.Id, PropertyString = { seat.Structure.SittersProperty } },
        });
    }

    public static void PlayLoop(Player player, string animation) => player.Broadcast(
        ServerMessageID.ServerAnimStatePlay,
        new Server_AnimState_Play { ObjId = player.Id, Animname = animation, Isloop = true });

    sealed record Seat(Structure Structure, int Index, double Since, string Animation);
}
