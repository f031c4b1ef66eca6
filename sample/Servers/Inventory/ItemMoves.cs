using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>
/// Players move their items between bags, into an open chest, to other players, and to the ground. Requests that aren't possible change
/// nothing.
/// </summary>
sealed class ItemMoves(Room room, PlayerActions actions, Inventory inventory) : RoomSystem
{
    /// <summary>How far away players can drop an item.</summary>
    const float Reach = 4;

    // Text ids in the client's tables.
    const int TheirBagIsFull = 85018;
    const int GiftFrom = 85025;
    const int GiftFor = 85044;

    public override void Start()
    {
        actions.On(Com_Actions.Pickup, (player, entity, _) => PickUp(player, entity));
        actions.On(Com_Actions.Givealltoplayer, (player, entity, request) =>
            SendBags(player, Give(player, entity, request.CondItemObjId, request.Extra)));
        actions.On(Com_Actions.Equip, (player, request) => SendBags(player, PutOn(player, request.CondItemObjId)));
        actions.On(Com_Actions.Unequip, (player, request) => SendBags(player, TakeOff(player, request.CondItemObjId)));
        actions.On(Com_Actions.Drop, (player, request) => SendBags(player, Drop(
            player, request.CondItemObjId, new Vector2(request.Pos?.X ?? 0, request.Pos?.Z ?? 0) / 100, request.Extra)));
        room.On(ClientMessageID.ClientItemSwapPosReq, Client_Item_Swap_Pos_Req.Parser, (player, request) =>
        {
            bool done = request.SwapInfo.Count > 0;
            foreach (var swap in request.SwapInfo)
                done &= Swap(player, swap);
            player.Send(ServerMessageID.ServerItemSwapPosRsp, new Server_Item_Swap_Pos_Rsp
            {
                ErrorCode = SendBags(player, done) ? Done : Rejected,
            });
        });
        room.On(ClientMessageID.ClientItemMergeReq, Client_Item_Merge_Req.Parser, (player, request) =>
            player.Send(ServerMessageID.ServerItemMergeRsp, new Server_Item_Merge_Rsp
            {
                ItemObjId = request.ItemObjId, MergeItemObjId = request.MergeItemObjId,
                ErrorCode = ToErrorCode(SendBags(player, Merge(player, request))),
            }));
        room.On(ClientMessageID.ClientItemSplitReq, Client_Item_Split_Req.Parser, (player, request) =>
        {
            var (type, slot) = Split(player, request);
            player.Send(ServerMessageID.ServerItemSplitRsp, new Server_Item_Split_Rsp
            {
                ErrorCode = SendBags(player, slot > 0) ? Done : Rejected, Type = type, SplitIndex = slot, SplitNum = request.Num,
            });
        });
        room.On(ClientMessageID.ClientItemLoseLandReq, Client_Item_Lose_Land_Req.Parser, (player, request) =>
            player.Send(ServerMessageID.ServerItemLoseLandRsp, new Server_Item_Lose_Land_Rsp
            {
                ItemObjId = request.ItemObjId,
                ErrorCode = ToErrorCode(SendBags(player, Drop(player, request.ItemObjId, player.PositionAt(room.Now)))),
            }));
        room.On(ClientMessageID.ClientClickChangeItemReq, Client_Click_Change_Item_Req.Parser, (player, request) =>
            player.Send(ServerMessageID.ServerClickChangeItemRsp, new Server_Click_Change_Item_Rsp
            {
                ItemObjId = request.ItemObjId, ErrorCode = ToErrorCode(SendBags(player, MoveByClick(player, request.ItemObjId))),
            }));
    }

    bool PickUp(Player player, Entity entity)
    {
        if (entity is not DroppedItem dropped)
            return false;
        inventory.PickUp(player, dropped);
        return true;
    }

    /// <summary>Gives items to another player, or as many of them as fit.</summary>
    /// <param name="count">0 for the whole stack.</param>
    bool Give(Player player, Entity entity, int id, int count)
    {
        if (entity is not Player other || other == player || room.Realm.Friends.HasBlocked(other.RoleId, player.RoleId)
            || inventory.BagsOf(player).Find(id) is not ({ } bag, { } stack))
            return false;
        var gift = stack with { Count = count > 0 ? Math.Min(count, stack.Count) : stack.Count };
        int given = inventory.Give(other, gift);
        stack.Count -= given;
        if (given > 0)
            other.ShowMessage(GiftFrom, player.Role.Card.Name);
        player.ShowMessage(gift.Count > 0 ? TheirBagIsFull : GiftFor, other.Role.Card.Name);
        if (stack.Count == 0)
            bag.Remove(stack);
        return given > 0;
    }

    static Game_ErrorCode ToErrorCode(bool done) => done ? Game_ErrorCode.Success : Game_ErrorCode.Fail;

    /// <summary>Sends the changes after a request. Items in the open chest that have no owner yet belong to this player.</summary>
    /// <param name="done">Whether the request was possible.</param>
    /// <returns>The value of <paramref name="done"/>.</returns>
    bool SendBags(Player player, bool done)
    {
        var bags = inventory.BagsOf(player);
        foreach (var stack in bags.Carried.Append(bags.Worn).SelectMany(static bag => bag.Stacks))
            stack.By = 0;
        foreach (var stack in bags.Opened?.Stacks.Where(static stack => stack.By == 0) ?? [])
            stack.By = player.RoleId;
        inventory.SendChanges([.. bags.All]);
        return done;
    }

    /// <summary>Swaps the contents of two slots, one of which may be empty.</summary>
    bool Swap(Player player, Item_Swap_Info swap)
    {
        var bags = inventory.BagsOf(player);
        if (bags.BagOf(swap.FrontType) is not { } front || bags.BagOf(swap.AfterType) is not { } after
            || front.At(swap.IndexFront) is not { } moved || moved.Id != swap.ObjidFront
            || (after.At(swap.IndexAfter)?.Id ?? 0) != swap.ObjidAfter
            || !Move(front, moved, after, swap.IndexAfter))
            return false;
        ReportTaken(player, front, moved.Kind);
        return true;
    }

    /// <summary>Items that are put into a chest still belong to the player.</summary>
    void MarkOwner(Player player, Bag from, Stack stack)
    {
        if (from != inventory.BagsOf(player).Opened)
            stack.By = player.RoleId;
    }

    /// <summary>Reports an item that was taken from the open chest, because a quest may ask for it.</summary>
    void ReportTaken(Player player, Bag from, string kind)
    {
        if (from == inventory.BagsOf(player).Opened)
            inventory.ReportTransfer(player, kind);
    }

    bool Move(Bag from, Stack stack, Bag to, int slot)
    {
        var other = to.At(slot);
        int before = stack.Place;
        if (other == stack || !to.Fits(stack, slot) || (other != null && !from.Fits(other, before)))
            return false;
        from.Remove(stack);
        if (other != null)
        {
            to.Remove(other);
            from.Add(other, before);
        }
        to.Add(stack, slot);
        return true;
    }

    /// <summary>
    /// Merges a stack into another one, as far as it fits. If that one belongs to somebody else, the items go elsewhere in its bag.
    /// </summary>
    bool Merge(Player player, Client_Item_Merge_Req request)
    {
        var bags = inventory.BagsOf(player);
        if (bags.Find(request.ItemObjId) is not ({ } from, { } stack)
            || bags.Find(request.MergeItemObjId) is not ({ IsTakeOnly: false } to, { } other))
            return false;
        int count = stack.Count;
        MarkOwner(player, from, stack);
        if (from != to && other.Kind == stack.Kind && other.By != 0 && other.By != stack.By)
            to.Fill(stack, inventory.NextId);
        else
            stack.MergeInto(other);
        if (stack.Count == 0)
            from.Remove(stack);
        if (stack.Count == count)
            return false;
        ReportTaken(player, from, stack.Kind);
        return true;
    }

    /// <summary>The new stack stays in the same bag if there is room. Otherwise, players can also have it in their other bag.</summary>
    /// <returns>The bag and the slot of the new stack. The slot is 0 if there is none.</returns>
    (bag_type Type, int Slot) Split(Player player, Client_Item_Split_Req request)
    {
        var bags = inventory.BagsOf(player);
        if (bags.BagOf(request.Type) is not { } bag || bag.At(request.Index) is not { } stack
            || request.Num <= 0 || request.Num >= stack.Count)
            return (request.Type, 0);
        Bag[] targets = bags.Carried.Contains(bag) ? [bag, .. bags.Carried] : [bag];
        if (Array.Find(targets, static target => target.FreeSlot > 0) is not { } target)
        {
            if (targets.Length > 1)
                player.ShowMessage(Inventory.BagIsFull);
            return (request.Type, 0);
        }
        int slot = target.FreeSlot;
        stack.Count -= request.Num;
        target.Add(stack with { Count = request.Num, Id = inventory.NextId() }, slot);
        return (target == bag ? request.Type : target.Type, slot);
    }

    /// <summary>
    /// If the position is too far away, or if nobody could reach it, the item is dropped at the player's feet. The client only walks as close
    /// as possible before it sends the request.
    /// </summary>
    /// <param name="count">How many items of the stack are dropped; 0 for all.</param>
    bool Drop(Player player, int id, Vector2 position, int count = 0)
    {
        var feet = player.PositionAt(room.Now);
        if (inventory.BagsOf(player).Find(id) is not ({ } bag, { } stack))
            return false;
        if (count > 0 && count < stack.Count)
        {
            stack.Count -= count;
            stack = stack with { Count = count, Id = inventory.NextId() };
        }
        else
        {
            bag.Remove(stack);
        }
        bool isOpen = Vector2.Distance(position, feet) <= Reach && room.Contains(position)
            && room.Terrain?.Value.IsOpen(feet, position, radius: 0) != false;
        inventory.Drop(stack, isOpen ? position : feet, by: player.RoleId);
        player.SetAnimationState("drop");
        return true;
    }

    /// <summary>Moves an item between the bags and the open chest, as far as it fits. Without a chest, it is put on or taken off.</summary>
    bool MoveByClick(Player player, int id)
    {
        var bags = inventory.BagsOf(player);
        if (bags.Find(id) is not ({ } bag, { } stack))
            return false;
        if (bag == bags.Worn)
            return TakeOff(player, id);
        if (bags.Opened is not { } chest || (chest.IsTakeOnly && bag != chest))
            return PutOn(player, id);
        Bag[] targets = bag == chest ? bags.Carried : [chest];
        int count = stack.Count;
        MarkOwner(player, bag, stack);
        foreach (var target in targets)
            target.Fill(stack, inventory.NextId);
        if (stack.Count == 0)
            bag.Remove(stack);
        if (stack.Count == count)
        {
            if (bag == chest)
                player.ShowMessage(Inventory.BagIsFull);
            return false;
        }
        ReportTaken(player, bag, stack.Kind);
        return true;
    }

    /// <summary>Puts an item on. The item that was worn before takes the slot of the new one.</summary>
    bool PutOn(Player player, int id)
    {
        var worn = inventory.BagsOf(player).Worn;
        return inventory.BagsOf(player).Find(id) is ({ } bag, { } stack) && bag != worn && stack.ItemKind.Slot != EquipSlot.None
            && Move(bag, stack, worn, (int)stack.ItemKind.Slot);
    }

    bool TakeOff(Player player, int id)
    {
        var bags = inventory.BagsOf(player);
        if (bags.Worn.Stacks.FirstOrDefault(stack => stack.Id == id) is not { } stack)
            return false;
        if (Array.Find(bags.Carried, bag => bag.Fits(stack, bag.FreeSlot)) is { } bag)
            return Move(bags.Worn, stack, bag, bag.FreeSlot);
        player.ShowMessage(Inventory.BagIsFull);
        return false;
    }
}
