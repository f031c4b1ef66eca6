using System.Text.Json;
using Google.Protobuf;
using Servers;
using Tovrin;

namespace Game.Tests;

/// <summary>A player, and the items that the server has reported.</summary>
class PlayerWithBags : ReceivedMessages, IDisposable
{
    readonly Realm realm;
    readonly RoleRecord role;
    readonly Dictionary<(int Owner, bag_type Type), Dictionary<int, Common_Item>> bags = [];
    RemotePlayer connection;
    int self;

    /// <param name="items">
    /// The items in the character's record. The "place" of an item is its slot, and "left" is its condition in percent.
    /// </param>
    /// <param name="knownRecipes">Recipes that the character has used before.</param>
    public PlayerWithBags(Realm realm, string name, string items, params string[] knownRecipes)
        : this(realm, NewRole(realm, name, items, knownRecipes)) { }

    /// <summary>A character who continues at the last position.</summary>
    /// <param name="room">By default, the room in which the character was last.</param>
    public PlayerWithBags(Realm realm, RoleRecord role, string? room = null)
    {
        (this.realm, this.role) = (realm, role);
        role.Room = room ?? role.Room;
        connection = RemotePlayer.Enter(realm, role, this);
    }

    /// <summary>What the player sees, by entity id.</summary>
    public Dictionary<uint, Common_Creature> Entities { get; } = [];

    public override bool DealProtocol(ProtocolStruct frame)
    {
        byte[] body = frame.Body.ToArray();
        switch ((ServerMessageID)frame.protoId)
        {
            case ServerMessageID.ServerAllBagNtf:
                var bag = Server_All_Bag_Ntf.Parser.ParseFrom(body);
                self = bag.Type == bag_type.Equipbag ? bag.OwnerObjid : self;
                bags[(bag.OwnerObjid, bag.Type)] = bag.Info.ToDictionary(item => item.ItemObjid);
                break;
            case ServerMessageID.ServerUpdateBagList:
                foreach (var change in Server_Update_BagList.Parser.ParseFrom(body).Updatelist)
                    Apply(change);
                break;
            case ServerMessageID.ServerCreatureAppear:
                var creature = Server_Creature_Appear.Parser.ParseFrom(body).Creature;
                Entities[creature.UserObjId] = creature;
                break;
            case ServerMessageID.ServerCreatureDisappear:
                Entities.Remove(Server_Creature_Disappear.Parser.ParseFrom(body).ObjId);
                break;
        }
        return base.DealProtocol(frame);
    }

    /// <returns>0 if the player sees none of this kind.</returns>
    public int EntityIdOf(string kind) => (int)Entities.LastOrDefault(entity => entity.Value.Prefab == kind).Key;

    public void Send(ClientMessageID id, IMessage message) => connection.Send(id, message);

    /// <returns>The response to this request, not to an earlier one.</returns>
    public T Request<T>(ClientMessageID id, IMessage message, ServerMessageID responseId, MessageParser<T> parser)
        where T : class, IMessage<T>
    {
        Clear(responseId);
        Send(id, message);
        return Await(responseId, parser);
    }

    public void Reconnect()
    {
        connection.Dispose();
        bags.Clear();
        connection = RemotePlayer.Enter(realm, role, this);
    }

    public void Open(string kind) => Send(ClientMessageID.ClientPlayActionReq, new Client_Play_Action_Req
    {
        ActionType = Com_Actions.Rummage, TargetObjId = EntityIdOf(kind),
    });

    /// <summary>Waits until everything that the server has sent so far has arrived.</summary>
    public void Sync() => connection.AwaitRoom();

    /// <summary>Lets time pass no faster than the servers can follow. Otherwise, the connection would time out.</summary>
    public void Until(Func<bool> condition) => Headless.Until(() =>
    {
        Headless.Time.Advance(0.1);
        Sync();
        return condition();
    });

    /// <summary>Some of these requests are invalid or come too late.</summary>
    public void DoRandomAction(Random chance)
    {
        var (source, target) = (RandomSlot(chance), RandomSlot(chance));
        switch (chance.Next(3000))
        {
            case 0: // Drop an item. This must be rare, because nobody picks up dropped items.
                Send(ClientMessageID.ClientItemLoseLandReq, new Client_Item_Lose_Land_Req { ItemObjId = source.Item });
                break;
            case < 600:
                Send(ClientMessageID.ClientItemMergeReq, new Client_Item_Merge_Req
                {
                    ItemObjId = source.Item, MergeItemObjId = target.Item,
                });
                break;
            case < 1200:
                Send(ClientMessageID.ClientItemSplitReq, new Client_Item_Split_Req
                {
                    Type = source.Type, Index = source.Index, Num = chance.Next(-1, 12),
                });
                break;
            case < 1800:
                Send(ClientMessageID.ClientClickChangeItemReq, new Client_Click_Change_Item_Req { ItemObjId = source.Item });
                break;
            case < 2100:
                Send(ClientMessageID.ClientPlayActionReq, new Client_Play_Action_Req
                {
                    ActionType = chance.Next(2) == 0 ? Com_Actions.Unequip : Com_Actions.Equip, CondItemObjId = source.Item,
                });
                break;
            default:
                Send(ClientMessageID.ClientItemSwapPosReq, new Client_Item_Swap_Pos_Req
                {
                    SwapInfo =
                    {
                        new Item_Swap_Info
                        {
                            FrontType = source.Type, IndexFront = source.Index, ObjidFront = source.Item,
                            AfterType = target.Type, IndexAfter = target.Index, ObjidAfter = target.Item,
                        },
                    },
                });
                break;
        }
    }

    /// <summary>Counts the items in all bags that the player sees.</summary>
    public int Count(string kind) =>
        bags.Values.SelectMany(bag => bag.Values).Where(item => item.PrefabName == kind).Sum(item => item.Num);

    public int IdOf(string kind) => IdsOf(kind)[0];

    public int[] IdsOf(string kind) =>
        [.. bags.Values.SelectMany(bag => bag.Values).Where(item => item.PrefabName == kind).Select(item => item.ItemObjid)];

    public string[] Contents() => [.. bags
        .SelectMany(bag => bag.Value.Values.Select(item =>
            $"{bag.Key} {item.Index}: {item.Num} {item.PrefabName}, {item.Useleft} left"))
        .Order()];

    public void Dispose() => connection.Dispose();

    protected static RoleRecord NewRole(Realm realm, string name, string items, params string[] recipes)
    {
        var role = realm.Players.Find(name) ?? realm.Players.Create(name, new Role_Base_Info { Name = name })!;
        role.Parts["belongings"] = JsonDocument.Parse(items).RootElement;
        role.Parts["recipes"] = JsonSerializer.SerializeToElement(recipes);
        return role;
    }

    (bag_type Type, int Index, int Item) RandomSlot(Random chance)
    {
        var type = new[]
        {
            bag_type.Inventorybag, bag_type.Inventorybag, bag_type.Equipbag, bag_type.Extrabag, bag_type.Container, bag_type.Container,
        }[chance.Next(6)];
        int index = chance.Next(-1, 12);
        var bag = bags.GetValueOrDefault(type == bag_type.Container ? (EntityIdOf("chest"), bag_type.Inventorybag) : (self, type));
        return (type, index, bag?.Values.FirstOrDefault(item => item.Index == index)?.ItemObjid ?? 0);
    }

    void Apply(Server_Update_Bag change)
    {
        foreach (var bag in bags.Where(bag => bag.Key.Owner == change.OwnerObjid).Select(bag => bag.Value))
        {
            bag.Remove(change.DelObj);
            if (bag.TryGetValue(change.Itemobjid, out var item))
                Common_Item.Descriptor.FindFieldByNumber(change.Key).Accessor.SetValue(item, change.Valint);
        }
        if (change.Additem is { } added)
            bags[(change.OwnerObjid, added.Type)].Add(added.ItemObjid, added);
    }
}
