using Tovrin;

namespace Servers;

/// <summary>Players sit on benches and chairs. Who walks, works or is hurt gets up again.</summary>
sealed class Seats : Subject
{
    readonly Room room;
    readonly Deeds deeds;
    readonly Dictionary<Player, Seat> taken = [];

    public Seats(Room room, Deeds deeds, Vitals vitals)
    {
        (this.room, this.deeds) = (room, deeds);
        deeds.On(Com_Actions.Sitdown, Sit);
        vitals.Suffered += GetUp;
    }

    public override void Describe(Player player, Common_Creature figure)
    {
        if (taken.ContainsKey(player))
            figure.Animupdate.Playlist.Add(new AnimState_Play { Animname = "sit_loop", Isloop = true });
    }

    public override void Leave(Player player) => GetUp(player);

    public override void Live(double seconds)
    {
        foreach (var (player, seat) in taken.ToArray())
        {
            bool stands = room.Find(seat.Structure.Number) != null;
            if (stands && player.Walk.Since <= seat.Since && !deeds.IsBusy(player))
                continue;
            GetUp(player);
            if (!stands)
                Loop(player, "idle_loop");
        }
    }

    /// <summary>Clients count seats from 1.</summary>
    bool Sit(Player player, Thing thing, Client_Play_Action_Req request)
    {
        int place = request.Extra - 1;
        if (thing is not Structure structure || place < 0 || place >= structure.Sitters.Length || structure.Sitters[place] != 0)
            return false;
        GetUp(player);
        taken[player] = new Seat(structure, place, room.Now);
        Give(taken[player], player.Number);
        Loop(player, "sit_loop");
        return true;
    }

    void GetUp(Player player)
    {
        if (taken.Remove(player, out var seat))
            Give(seat, 0);
    }

    static void Give(Seat seat, uint sitter)
    {
        seat.Structure.Sitters[seat.Place] = sitter;
        seat.Structure.Tell(ServerMessageID.ServerPropChange, new Server_Prop_Change
        {
            Prop = new Server_Prop { ObjId = seat.Structure.Number, PropertyString = { seat.Structure.Seated } },
        });
    }

    static void Loop(Player player, string animation) => player.TellAll(
        ServerMessageID.ServerAnimStatePlay,
        new Server_AnimState_Play { ObjId = player.Number, Animname = animation, Isloop = true });

    sealed record Seat(Structure Structure, int Place, double Since);
}
