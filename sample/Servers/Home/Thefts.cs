using Tovrin;

namespace Servers;

/// <summary>Guests can steal a little from a harvest, a few times a day. The owner is notified.</summary>
sealed class Thefts(Room room, PlayerActions actions, Inventory inventory, Visits visits) : RoomSystem
{
    const int MaxPerDay = 3;

    /// <summary>The number of thefts by character.</summary>
    readonly Daily<Dictionary<ulong, int>> todaysThefts = room.Record.Part<Daily<Dictionary<ulong, int>>>("thefts");

    public override void Start()
    {
        // This action only makes the client walk to the structure. The theft itself is the request below.
        actions.On(Com_Actions.Steal, static (_, _, _) => true);
        room.On(ClientMessageID.ClientStealResource, Client_Steal_Resource.Parser, (player, request) =>
        {
            string? item = Steal(player, room.Find((uint)request.Objid) as Structure);
            player.Send(ServerMessageID.ServerGetRewardInfo, new Server_Get_Reward_Info
            {
                ObjId = request.Objid, ErrorCode = item == null ? Rejected : Done, Times = TheftsToday(player), Maxtimes = MaxPerDay,
                Reward = item == null ? 0 : (int)ItemKind.Of(item).Id, Num = item == null ? 0 : 1,
            });
        });
    }

    int TheftsToday(Player player) => todaysThefts.On(room.Day).GetValueOrDefault(player.RoleId);

    /// <returns>The stolen item; null if the player can't steal any.</returns>
    string? Steal(Player player, Structure? structure)
    {
        if (structure == null || TheftsToday(player) == MaxPerDay || !actions.CanDo(player, structure, Com_Actions.Steal))
            return null;
        string item = structure.Kind.Yield!.Main;
        structure.Record.Crop!.Taken++;
        structure.SendChange();
        todaysThefts.On(room.Day)[player.RoleId] = TheftsToday(player) + 1;
        inventory.GiveOrDrop(player, item, 1);
        visits.LogTheft(player, item);
        room.Save();
        return item;
    }
}
