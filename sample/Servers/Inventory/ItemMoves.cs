using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>
/// Players move what they have: within their bags, into a chest that they have opened, onto the ground. What they can't reach,
/// or what isn't there any more, stays where it is, and so does everything that doesn't fit.
/// </summary>
sealed class ItemMoves : RoomSystem
{
    /// <summary>So far from his feet somebody puts something down.</summary>
    const float Reach = 4;

    const int Done = 0;
    const int Refused = 1;

    readonly Room room;
    readonly Belongings belongings;

    public ItemMoves(Room room, Deeds deeds, Belongings belongings)
    {
        (this.room, this.belongings) = (room, belongings);
        deeds.On(Com_Actions.Pickup, (player, entity, _) => PickUp(player, entity));
        deeds.On(Com_Actions.Givealltoplayer, (player, entity, request) => Tell(player, Give(player, entity, request.CondItemObjId)));
        deeds.On(Com_Actions.Eat, (player, request) => Eat(player, request.CondItemObjId));
        deeds.On(Com_Actions.Equip, (player, request) => Tell(player, PutOn(player, request.CondItemObjId)));
        deeds.On(Com_Actions.Unequip, (player, request) => Tell(player, TakeOff(player, request.CondItemObjId)));
        deeds.On(Com_Actions.Drop, (player, request) => Tell(player, Drop(
            player, request.CondItemObjId, new Vector2(request.Pos?.X ?? 0, request.Pos?.Z ?? 0) / 100)));
        room.On(ClientMessageID.ClientItemSwapPosReq, Client_Item_Swap_Pos_Req.Parser, (player, request) =>
        {
            bool done = request.SwapInfo.Count > 0;
            foreach (var swap in request.SwapInfo)
                done &= Swap(player, swap);
            player.Send(ServerMessageID.ServerItemSwapPosRsp, new Server_Item_Swap_Pos_Rsp
            {
                ErrorCode = Tell(player, done) ? Done : Refused,
            });
        });
        room.On(ClientMessageID.ClientItemMergeReq, Client_Item_Merge_Req.Parser, (player, request) =>
            player.Send(ServerMessageID.ServerItemMergeRsp, new Server_Item_Merge_Rsp
            {
                ItemObjId = request.ItemObjId, MergeItemObjId = request.MergeItemObjId, ErrorCode = Code(Tell(player, Merge(player, request))),
            }));
        room.On(ClientMessageID.ClientItemSplitReq, Client_Item_Split_Req.Parser, (player, request) =>
        {
            int place = Split(player, request);
            player.Send(ServerMessageID.ServerItemSplitRsp, new Server_Item_Split_Rsp
            {
                ErrorCode = Tell(player, place > 0) ? Done : Refused, Type = request.Type, SplitIndex = place, SplitNum = request.Num,
            });
        });
        room.On(ClientMessageID.ClientItemLoseLandReq, Client_Item_Lose_Land_Req.Parser, (player, request) =>
            player.Send(ServerMessageID.ServerItemLoseLandRsp, new Server_Item_Lose_Land_Rsp
            {
                ItemObjId = request.ItemObjId, ErrorCode = Code(Tell(player, Drop(player, request.ItemObjId, player.PositionAt(room.Now)))),
            }));
        room.On(ClientMessageID.ClientClickChangeItemReq, Client_Click_Change_Item_Req.Parser, (player, request) =>
            player.Send(ServerMessageID.ServerClickChangeItemRsp, new Server_Click_Change_Item_Rsp
            {
                ItemObjId = request.ItemObjId, ErrorCode = Code(Tell(player, Change(player, request.ItemObjId))),
            }));
        room.On(ClientMessageID.ClientEquipOperatorReq, Client_Equip_Operator_Req.Parser, (player, request) =>
        {
            bool done = request.Wearflag == 0 ? TakeOff(player, request.ItemObjid) : PutOn(player, request.ItemObjid);
            player.Send(ServerMessageID.ServerEquipOperatorRsp, new Server_Equip_Operator_Rsp
            {
                ItemObjid = request.ItemObjid, Wearflag = request.Wearflag, ErrorCode = Tell(player, done) ? Done : Refused,
            });
        });
    }

    /// <summary>All of it, or as much as finds room.</summary>
    bool PickUp(Player player, Entity entity)
    {
        if (entity is not Dropped dropped)
            return false;
        belongings.PickUp(player, dropped);
        return true;
    }

    /// <summary>All of a stack, or as much as finds room with the other.</summary>
    bool Give(Player player, Entity entity, int number)
    {
        if (entity is not Player other || other == player || room.Realm.Chat.IsBlocked(other.Role.Card.RoleId, player.Role.Card.RoleId)
            || belongings.Of(player).Find(number) is not ({ } bag, { } stack))
            return false;
        bool given = belongings.Give(other, stack) > 0;
        if (stack.Count == 0)
            bag.Remove(stack);
        return given;
    }

    static Game_ErrorCode Code(bool done) => done ? Game_ErrorCode.Success : Game_ErrorCode.Fail;

    /// <summary>Tells, after something was tried, what is where now.</summary>
    bool Tell(Player player, bool done)
    {
        var pockets = belongings.Of(player);
        foreach (var stack in pockets.Carried.Append(pockets.Worn).SelectMany(static bag => bag.Stacks))
            stack.By = 0;
        foreach (var stack in pockets.Opened?.Stacks.Where(static stack => stack.By == 0) ?? [])
            stack.By = player.Role.Card.RoleId;
        belongings.Changed([.. pockets.All]);
        return done;
    }

    /// <summary>What lies in two places changes them; one may be empty.</summary>
    bool Swap(Player player, Item_Swap_Info swap)
    {
        var pockets = belongings.Of(player);
        if (pockets.Of(swap.FrontType) is not { } front || pockets.Of(swap.AfterType) is not { } after
            || front.At(swap.IndexFront) is not { } moved || moved.Number != swap.ObjidFront
            || (after.At(swap.IndexAfter)?.Number ?? 0) != swap.ObjidAfter
            || !Move(front, moved, after, swap.IndexAfter))
            return false;
        TellTaken(player, front, moved.Kind);
        return true;
    }

    /// <summary>Among a friend's things in a chest it stays his.</summary>
    void Claim(Player player, Bag from, Stack stack)
    {
        if (from != belongings.Of(player).Opened)
            stack.By = player.Role.Card.RoleId;
    }

    /// <summary>Somebody may have asked him for it.</summary>
    void TellTaken(Player player, Bag from, string kind)
    {
        if (from == belongings.Of(player).Opened)
            belongings.TakeOver(player, kind);
    }

    bool Move(Bag from, Stack stack, Bag to, int place)
    {
        var other = to.At(place);
        int before = stack.Place;
        if (other == stack || !to.Fits(stack, place) || (other != null && !from.Fits(other, before)))
            return false;
        from.Remove(stack);
        if (other != null)
        {
            to.Remove(other);
            from.Add(other, before);
        }
        to.Add(stack, place);
        return true;
    }

    /// <summary>As many as there is room for come to the others, or beside them when those are a friend's.</summary>
    bool Merge(Player player, Client_Item_Merge_Req request)
    {
        var pockets = belongings.Of(player);
        if (pockets.Find(request.ItemObjId) is not ({ } from, { } stack)
            || pockets.Find(request.MergeItemObjId) is not ({ OnlyGives: false } to, { } other))
            return false;
        int count = stack.Count;
        Claim(player, from, stack);
        if (from != to && other.Kind == stack.Kind && other.By != 0 && other.By != stack.By)
            to.Fill(stack, belongings.NextNumber);
        else
            stack.PourInto(other);
        if (stack.Count == 0)
            from.Remove(stack);
        if (stack.Count == count)
            return false;
        TellTaken(player, from, stack.Kind);
        return true;
    }

    /// <returns>Where the new stack lies; 0 when there is none.</returns>
    int Split(Player player, Client_Item_Split_Req request)
    {
        if (belongings.Of(player).Of(request.Type) is not { } bag || bag.At(request.Index) is not { } stack
            || request.Num <= 0 || request.Num >= stack.Count || bag.FreePlace is not (> 0 and var place))
            return 0;
        stack.Count -= request.Num;
        bag.Add(stack with { Count = request.Num, Number = belongings.NextNumber() }, place);
        return place;
    }

    bool Eat(Player player, int number)
    {
        if (belongings.Of(player).Find(number) is not ({ } bag, { Good.Meal: not null } food))
            return false;
        player.SetAnimationState(food.Good.IsDrink ? "drink" : "eat");
        belongings.Eat(player, bag, food);
        return true;
    }

    /// <summary>Where nobody can go to pick it up again it doesn't stay: then it lies at his feet.</summary>
    bool Drop(Player player, int number, Vector2 place)
    {
        var feet = player.PositionAt(room.Now);
        if (belongings.Of(player).Find(number) is not ({ } bag, { } stack) || Vector2.Distance(place, feet) > Reach)
            return false;
        bag.Remove(stack);
        bool isOpen = room.Contains(place) && room.Terrain?.Value.IsOpen(feet, place, room: 0) != false;
        belongings.Drop(stack, isOpen ? place : feet, by: player.Role.Card.RoleId);
        player.SetAnimationState("drop");
        return true;
    }

    /// <summary>
    /// Between the bag and an open chest it goes to the other side, as much of it as finds room. Otherwise it is put on, or taken
    /// off.
    /// </summary>
    bool Change(Player player, int number)
    {
        var pockets = belongings.Of(player);
        if (pockets.Find(number) is not ({ } bag, { } stack))
            return false;
        if (bag == pockets.Worn)
            return TakeOff(player, number);
        if (pockets.Opened is not { } chest || (chest.OnlyGives && bag != chest))
            return PutOn(player, number);
        Bag[] others = bag == chest ? pockets.Carried : [chest];
        int count = stack.Count;
        Claim(player, bag, stack);
        foreach (var other in others)
            other.Fill(stack, belongings.NextNumber);
        if (stack.Count == 0)
            bag.Remove(stack);
        if (stack.Count == count)
            return false;
        TellTaken(player, bag, stack.Kind);
        return true;
    }

    /// <summary>What was worn there comes to where the thing was.</summary>
    bool PutOn(Player player, int number)
    {
        var worn = belongings.Of(player).Worn;
        return belongings.Of(player).Find(number) is ({ } bag, { } stack) && bag != worn && stack.Good.Slot != EquipSlot.None
            && Move(bag, stack, worn, (int)stack.Good.Slot);
    }

    bool TakeOff(Player player, int number)
    {
        var pockets = belongings.Of(player);
        return pockets.Worn.Stacks.FirstOrDefault(stack => stack.Number == number) is { } stack
            && Array.Find(pockets.Carried, bag => bag.Fits(stack, bag.FreePlace)) is { } bag
            && Move(pockets.Worn, stack, bag, bag.FreePlace);
    }
}
