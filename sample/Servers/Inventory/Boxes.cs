/*
 * Answers three requests of clients: opening boxes with random contents, opening boxes whose
 * contents the player chooses, and asking how many of a shared good the player has and may have.
 * OpenAny and OpenChosen work in the same order: they check the request, let TakeAway remove the
 * boxes from the player's shared bag, and then pass the contents to HandOver. Nothing gives boxes
 * back, so each check has to come before TakeAway. The handlers turn the results into Done or
 * Refused.
 */
using Tovrin;

namespace Servers;

/// <summary>Some of what belongs to an account are boxes. What comes out of them is the player's.</summary>
sealed class Boxes : RoomSystem
{
    /// <summary>What clients can do with what belongs to the account.</summary>
    const int Open = 1;

    const int Done = 0;
    const int Refused = 1;

    readonly Belongings belongings;

    public Boxes(Room room, Belongings belongings)
    {
        this.belongings = belongings;
        room.On(ClientMessageID.ClientGlobalItemOperateReq, Client_Global_Item_Operate_Req.Parser, (player, request) =>
        {
            // Any other opcode gives null, which is answered as Refused with an empty list.
            var goods = request.Opcode == Open ? OpenAny(player, request.GlobalitemId, request.Count) : null;
            player.Send(ServerMessageID.ServerGlobalItemOperateRsp, new Server_Global_Item_Operate_Rsp
            {
                ErrorCode = goods != null ? Done : Refused, ObjId = request.ObjId, Opcode = request.Opcode, GlobalitemId = request.GlobalitemId,
                IsBoxInfos = { goods?.Select(good => new GlobalItem_Info { GlobaitemId = (int)Good.Of(good.Key).Id, Count = good.Value }) ?? [] },
            });
        });
        room.On(ClientMessageID.ClientSelfBoxReq, Client_SelfBox_Req.Parser, (player, request) => player.Send(
            ServerMessageID.ServerSelfBoxRsp,
            new Server_SelfBox_Rsp { Boxitemid = request.Boxitemid, ErrorCode = OpenChosen(player, request) ? Done : Refused }));
        room.On(ClientMessageID.ClientItemLimitReq, Client_Item_Limit_Req.Parser, (player, request) =>
        {
            // Goods that are unknown or not shared are refused, with 0 for both limits.
            var good = Good.Of((uint)request.GlobalitemId) is { IsShared: true } shared ? shared : null;
            player.Send(ServerMessageID.ServerItemLimitRsp, new Server_Item_Limit_Rsp
            {
                ErrorCode = good != null ? Done : Refused, ObjId = request.ObjId, GlobalitemId = request.GlobalitemId,
                CurrentLimit = good != null ? belongings.Of(player).Shared.Count(good.Name) : 0, MaxLimit = good?.Stack ?? 0,
            });
        });
    }

    /// <returns>What was in so many of them; none when there aren't so many, or the player has to choose.</returns>
    Dictionary<string, int>? OpenAny(Player player, int number, int count)
    {
        // TakeAway stands last, so nothing is taken for the wrong kind of box. An empty Holds has
        // to be ruled out, because there would be no entry to draw.
        if (Good.Of((uint)number) is not { Holds.Length: > 0, IsChosen: false } box || !TakeAway(player, box, count))
            return null;
        var goods = new Dictionary<string, int>();
        for (int i = 0; i < count; i++)
        {
            // Each box draws one entry of Holds, all equally likely. Equal goods add up: two boxes
            // with 3 pieces each give one entry of 6.
            foreach (var (good, pieces) in box.Holds[Random.Shared.Next(box.Holds.Length)])
                goods[good] = goods.GetValueOrDefault(good) + pieces;
        }
        HandOver(player, goods);
        return goods;
    }

    /// <summary>Each choice opens one box, and has to be as it was offered.</summary>
    bool OpenChosen(Player player, Client_SelfBox_Req request)
    {
        if (Good.Of((uint)request.Boxitemid) is not { IsChosen: true } box)
            return false;
        // Finds the offered entry for each choice. If 5 pieces of a good are offered, a request
        // for 4 finds null.
        var choices = request.Itemlist.Select(item => Array.Find(
            box.Holds, goods => goods.All(good => Good.Of(good.Key).Id == item.Itemid && good.Value == item.SelectCount))).ToArray();
        // One unknown choice refuses the whole request. An empty list has length 0, which TakeAway
        // refuses.
        if (choices.Contains(null) || !TakeAway(player, box, choices.Length))
            return false;
        foreach (var goods in choices)
            HandOver(player, goods!);
        return true;
    }

    bool TakeAway(Player player, Good box, int count)
    {
        var shared = belongings.Of(player).Shared;
        // Zero and negative counts need their own check, because no bag holds fewer than that and
        // the comparison would let them pass.
        if (count <= 0 || shared.Count(box.Name) < count)
            return false;
        shared.Take(box.Name, count);
        // The bag was changed directly, so belongings has to be told.
        belongings.Changed(shared);
        return true;
    }

    void HandOver(Player player, Dictionary<string, int> goods)
    {
        foreach (var (good, count) in goods)
            belongings.GiveOrDrop(player, good, count);
    }
}
