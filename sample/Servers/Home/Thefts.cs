using Tovrin;

namespace Servers;

/// <summary>Guests may take a little of what is ripe, a few times a day. The owner hears of it.</summary>
sealed class Thefts : RoomSystem
{
    const int Most = 3;
    const int Done = 0;
    const int Refused = 1;

    readonly Room room;
    readonly Deeds deeds;
    readonly Belongings belongings;
    readonly Visits visits;

    /// <summary>By role: how often.</summary>
    readonly Daily<Dictionary<ulong, int>> today;

    public Thefts(Room room, Deeds deeds, Belongings belongings, Visits visits)
    {
        (this.room, this.deeds, this.belongings, this.visits) = (room, deeds, belongings, visits);
        today = room.Record.Part<Daily<Dictionary<ulong, int>>>("thefts");

        // It brings clients to the thing. What they want there they say by themselves.
        deeds.On(Com_Actions.Steal, static (_, _, _) => true);
        room.On(ClientMessageID.ClientStealResource, Client_Steal_Resource.Parser, (player, request) =>
        {
            string? good = Steal(player, room.Find((uint)request.Objid) as Structure);
            player.Send(ServerMessageID.ServerGetRewardInfo, new Server_Get_Reward_Info
            {
                ObjId = request.Objid, ErrorCode = good == null ? Refused : Done, Times = TimesOf(player), Maxtimes = Most,
                Reward = good == null ? 0 : (int)Good.Of(good).Id, Num = good == null ? 0 : 1,
            });
        });
    }

    int TimesOf(Player player) => today.On(room.Day).GetValueOrDefault(player.Role.Card.RoleId);

    /// <returns>What he has now; none when he may not.</returns>
    string? Steal(Player player, Structure? structure)
    {
        if (structure == null || TimesOf(player) == Most || !deeds.CanDo(player, structure, Com_Actions.Steal))
            return null;
        string good = structure.Kind.Yield!.Main;
        structure.Record.Crop!.Taken++;
        structure.TellChange();
        today.On(room.Day)[player.Role.Card.RoleId] = TimesOf(player) + 1;
        belongings.GiveOrDrop(player, good, 1);
        visits.Note(player, good);
        room.Save();
        return good;
    }
}
