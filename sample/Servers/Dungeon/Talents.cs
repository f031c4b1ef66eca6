using Tovrin;

namespace Servers;

/// <summary>
/// The cauldron in each camp gives players one talent of their choice, which lasts until they leave the dungeon. Nobody can have more than
/// a few.
/// </summary>
sealed class Talents(Room room, Structures structures, Buffs buffs) : RoomSystem
{
    const string Cauldron = "cauldron";
    const int OfferCount = 3;

    static readonly string[] all = Json.Table<string[]>("talents");

    readonly DungeonRunRecord record = room.Record.Part<DungeonRunRecord>("cellar");

    public override void Start()
    {
        foreach (var talents in record.Talents.Values)
            talents.RemoveAll(static talent => !all.Contains(talent));
        room.On(ClientMessageID.ClientRoguelikeGetTalentList, Client_Roguelike_Get_Talent_List.Parser, (player, _) =>
            player.Send(ServerMessageID.ServerRoguelikeGetTalentList, new Server_Roguelike_Get_Talent_List
            {
                List = { OfferedTo(player).Select(Buffs.RowOf) },
                Objid = (int)(structures.Find(Cauldron)?.Id ?? 0),
            }));
        room.On(ClientMessageID.ClientRoguelikeSelectTalent, Client_Roguelike_Select_Talent.Parser, (player, request) =>
        {
            player.Send(ServerMessageID.ServerRoguelikeSelectTalentRsp, new Server_Roguelike_Select_Talent_Rsp
            {
                SelectId = request.SelectId, ReplaceId = request.ReplaceId, ErrorCode = Choose(player, request) ? Done : Rejected,
            });
            SendTalents(player);
        });
    }

    /// <summary>With this action, the player can open the window for talents at the cauldron.</summary>
    public override void Describe(Player player, Common_Creature figure) => figure.Actions.Add(Com_Actions.Buff);

    public override void Enter(Player player)
    {
        foreach (string talent in TalentsOf(player))
            buffs.Give(player, talent);
        SendTalents(player);
    }

    List<string> TalentsOf(Player player)
    {
        ulong role = player.RoleId;
        if (!record.Talents.TryGetValue(role, out var talents))
            record.Talents[role] = talents = [];
        return talents;
    }

    /// <summary>The talents that the player can choose from. They stay the same while the player is in the camp.</summary>
    string[] OfferedTo(Player player)
    {
        if (!record.IsInCamp || record.Camp.Tasted.Contains(player.RoleId))
            return [];
        string[] available = [.. all.Except(TalentsOf(player))];
        new Random(record.Seed + record.Floor).Shuffle(available);
        return available[..OfferCount];
    }

    /// <summary>A player with the maximum number of talents has to replace one.</summary>
    bool Choose(Player player, Client_Roguelike_Select_Talent request)
    {
        var talents = TalentsOf(player);
        string? old = talents.Find(talent => Buffs.RowOf(talent) == request.ReplaceId);
        if (OfferedTo(player).FirstOrDefault(talent => Buffs.RowOf(talent) == request.SelectId) is not { } chosen
            || (old == null && talents.Count == Limits.Instance.Talents))
            return false;
        if (old != null)
        {
            talents.Remove(old);
            buffs.End(player, old);
        }
        talents.Add(chosen);
        buffs.Give(player, chosen);
        record.Camp.Tasted.Add(player.RoleId);
        room.Save();
        return true;
    }

    void SendTalents(Player player) => player.Send(
        ServerMessageID.ServerRoguelikeSelectTalent, new Server_Roguelike_Select_Talent { List = { TalentsOf(player).Select(Buffs.RowOf) } });
}
