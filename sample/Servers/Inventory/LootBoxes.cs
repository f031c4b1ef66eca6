/*
 * Answers three client requests about items in the account's shared bag: opening boxes with random
 * contents, opening boxes with chosen contents, and asking how many of an item are held against
 * its stack limit. Both ways of opening check the box kind first, then pay through RemoveBoxes,
 * and only then hand the contents to GiveOrDrop. A rejected request therefore neither takes boxes
 * nor gives items.
 */
using Tovrin;

namespace Servers;

/// <summary>Boxes belong to the account. Their contents go to the character who opens them.</summary>
sealed class LootBoxes(Room room, Inventory inventory) : RoomSystem
{
    /// <summary>The client's code for opening a box.</summary>
    const int Open = 1;

    public override void Start()
    {
        room.On(ClientMessageID.ClientGlobalItemOperateReq, Client_Global_Item_Operate_Req.Parser, (player, request) =>
        {
            // Null stands for rejection: any opcode other than Open ends up there, as does a
            // failed OpenRandom.
            var items = request.Opcode == Open ? OpenRandom(player, request.GlobalitemId, request.Count) : null;
            player.Send(ServerMessageID.ServerGlobalItemOperateRsp, new Server_Global_Item_Operate_Rsp
            {
                ErrorCode = items != null ? Done : Rejected, ObjId = request.ObjId, Opcode = request.Opcode, GlobalitemId = request.GlobalitemId,
                IsBoxInfos = { items?.Select(item => new GlobalItem_Info { GlobaitemId = (int)ItemKind.Of(item.Key).Id, Count = item.Value }) ?? [] },
            });
        });
        room.On(ClientMessageID.ClientSelfBoxReq, Client_SelfBox_Req.Parser, (player, request) => player.Send(
            ServerMessageID.ServerSelfBoxRsp,
            new Server_SelfBox_Rsp { Boxitemid = request.Boxitemid, ErrorCode = OpenChosen(player, request) ? Done : Rejected }));
        room.On(ClientMessageID.ClientItemLimitReq, Client_Item_Limit_Req.Parser, (player, request) =>
        {
            // Kinds that aren't shared are treated like unknown ones: rejected, with 0 for both
            // numbers.
            var kind = ItemKind.Of((uint)request.GlobalitemId) is { IsShared: true } shared ? shared : null;
            player.Send(ServerMessageID.ServerItemLimitRsp, new Server_Item_Limit_Rsp
            {
                ErrorCode = kind != null ? Done : Rejected, ObjId = request.ObjId, GlobalitemId = request.GlobalitemId,
                CurrentLimit = kind != null ? inventory.BagsOf(player).Shared.Count(kind.Name) : 0, MaxLimit = kind?.Stack ?? 0,
            });
        });
    }

    /// <returns>The contents of all opened boxes; null if there are too few, or if players choose the contents.</returns>
    Dictionary<string, int>? OpenRandom(Player player, int id, int count)
    {
        // RemoveBoxes must stay last, because it takes the boxes as soon as it is reached. Without
        // the length check, a box with no contents would fail at the draw below.
        if (ItemKind.Of((uint)id) is not { Holds.Length: > 0, IsChosen: false } box || !RemoveBoxes(player, box, count))
            return null;
        var items = new Dictionary<string, int>();
        for (int i = 0; i < count; i++)
        {
            // Each box draws one entry with equal chance. Amounts of the same item add up: draws
            // of 2 and 3 give 5.
            foreach (var (item, pieces) in box.Holds[Random.Shared.Next(box.Holds.Length)])
                items[item] = items.GetValueOrDefault(item) + pieces;
        }
        inventory.GiveOrDrop(player, items);
        return items;
    }

    /// <summary>Opens one box for each choice. The choices must match the offers.</summary>
    bool OpenChosen(Player player, Client_SelfBox_Req request)
    {
        if (ItemKind.Of((uint)request.Boxitemid) is not { IsChosen: true } box)
            return false;
        // An offer matches only if its item and its exact amount are requested: 5 pieces can't be
        // chosen as 4. A choice without a match becomes null.
        var choices = request.Itemlist.Select(item => Array.Find(
            box.Holds, items => items.All(offered => ItemKind.Of(offered.Key).Id == item.Itemid && offered.Value == item.SelectCount))).ToArray();
        // One null rejects the whole request before any box is taken. An empty list asks for 0
        // boxes, which RemoveBoxes refuses.
        if (choices.Contains(null) || !RemoveBoxes(player, box, choices.Length))
            return false;
        foreach (var items in choices)
            inventory.GiveOrDrop(player, items!);
        return true;
    }

    /// <summary>
    /// Takes all the boxes or none. Counts below 1 are refused first, since a negative one would
    /// pass the comparison with the stock.
    /// </summary>
    bool RemoveBoxes(Player player, ItemKind box, int count)
    {
        var shared = inventory.BagsOf(player).Shared;
        if (count <= 0 || shared.Count(box.Name) < count)
            return false;
        shared.Take(box.Name, count);
        inventory.SendChanges(shared);
        return true;
    }
}
