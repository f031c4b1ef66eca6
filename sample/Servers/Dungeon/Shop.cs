/*
 * Sells wares for gold, buys one kind of item, repairs equipment and runs the barter in the camp.
 * Start checks the stored wares and offers against the rules and connects the clients' requests to
 * the handlers. AddItems and RemoveItems only put wares into the room and take them out, while the
 * run's record holds what is still for sale and what each player is offered. Purchases and repairs
 * are charged through Pay; barter takes items directly. Offers are stored as indexes into the
 * rules and fetched through StallFor, which fills an empty stall.
 */
using System.Numerics;
using Tovrin;
using Property = Tovrin.ValueType;

namespace Servers;

/// <summary>
/// Trading in the dungeon. A room on each floor has items for sale and a trader who buys one kind of item. In the camp, players can barter
/// and have their equipment repaired.
/// </summary>
sealed class Shop(Room room, PlayerActions actions, Inventory inventory, Structures structures) : RoomSystem
{
    public const string Money = "gold";
    const string Trader = "stall";

    /// <summary>
    /// The layout in AddItems centres three items; a fourth would lie further to one side.
    /// </summary>
    const int ItemsPerRoom = 3;
    const int OffersInCamp = 4;

    // Text ids in the client's tables.
    const int NotEnoughGold = 85011;
    const int NotEnoughItems = 85012;
    const int NothingToRepair = 85013;
    const int Repaired = 85028;

    static readonly ShopRules rules = ShopRules.Instance;

    readonly DungeonRunRecord record = room.Record.Part<DungeonRunRecord>("cellar");

    public override void Start()
    {
        // The designers may have removed items and offers since the last session.
        record.Wares?.RemoveAll(static item => !rules.Wares.ContainsKey(item.Good));
        foreach (var stall in record.Camp.Stall.Values)
        {
            // Stored offers are indexes into rules.Offers. One that is out of range discards the
            // whole list, and StallFor draws a new one when it finds the list empty.
            if (Array.Exists(stall.Offers, static offer => offer >= rules.Offers.Length))
                stall.Offers = [];
        }
        actions.On(Com_Actions.Buy, (player, entity, _) => entity is ShopItem item && Buy(player, item));
        actions.On(Com_Actions.Repair, (player, _, _) => Repair(player));
        room.On(ClientMessageID.ClientRoguelikeShopNpc, Client_Roguelike_ShopNpc.Parser, Sell);
        room.On(ClientMessageID.ClientRoguelikeRequireReq, Client_Roguelike_Require_Req.Parser, (player, request) =>
        {
            // Ret counts from 1, and 0 only asks for the list: 3 means the offer at index 2. The
            // list is sent even after a refusal.
            if (request.Ret > 0)
                AcceptOffer(player, (int)request.Ret - 1);
            SendOffers(player);
        });
        room.On(ClientMessageID.ClientRoguelikeCampShopRefreshReq, Client_Roguelike_CampShop_Refresh_Req.Parser, (player, _) =>
        {
            var stall = StallFor(player);
            if (stall.Renewals > 0)
            {
                // Lowered before Renew, so that the save in there comes after both changes.
                stall.Renewals--;
                Renew(stall);
            }
            SendOffers(player);
        });
    }

    /// <summary>What the trader buys on this floor, and how many make one gold nugget.</summary>
    KeyValuePair<string, int> WantedItem => rules.Wishes.ElementAt((record.Seed + record.Floor) % rules.Wishes.Count);

    /// <summary>Clients open windows for these actions.</summary>
    public override void Describe(Player player, Common_Creature figure) =>
        figure.Actions.Add([Com_Actions.Openshop, Com_Actions.Give]);

    public override void Enter(Player player)
    {
        if (structures.Find(Trader) is not { } trader)
            return;
        player.Send(ServerMessageID.ServerPropChange, new Server_Prop_Change
        {
            Prop = new Server_Prop
            {
                ObjId = trader.Id,
                PropertyInt = { CharacterAppearance.Value(Property.PropRlshopPrice, WantedItem.Value) },
                PropertyString = { new Property_Info_String { Type = Property.PropRlshopNpcNeedItem, Value = WantedItem.Key } },
            },
        });
    }

    /// <summary>Places the items for sale, except those that were already bought.</summary>
    public void AddItems(DungeonRoom dungeonRoom)
    {
        if (dungeonRoom.Kind != DungeonRoomKind.Shop)
            return;
        // Drawn only while Wares is null: a list that has been bought empty stays empty and isn't
        // restocked. For i = 0, 1, 2 the items lie at -0.4, 0 and 0.4 of half the room's width
        // from the middle.
        record.Wares ??= [.. rules.Wares.Keys.Shuffle().Take(ItemsPerRoom).Select((item, i) =>
        {
            // The items lie side by side in the lower half of the room.
            var position = dungeonRoom.Size.Middle + dungeonRoom.Size.Half * new Vector2((i - 1) * 0.4f, -0.3f);
            return new ShopItemRecord(item, (int)(position.X * 100), (int)(position.Y * 100));
        })];
        foreach (var item in record.Wares)
            room.Add(new ShopItem(item));
    }

    /// <summary>Called when the players leave the room.</summary>
    public void RemoveItems()
    {
        // The copy lets Remove change the room's entities during the loop. The record keeps its
        // wares, so AddItems can place them again.
        foreach (var item in room.Entities.OfType<ShopItem>().ToArray())
            room.Remove(item);
    }

    bool Buy(Player player, ShopItem item)
    {
        if (!Pay(player, item.Price))
            return false;
        // AddItems places items from this list, so it is set by now. An item left in it would be
        // for sale again at the next AddItems.
        record.Wares!.Remove(item.Record);
        room.Remove(item);
        inventory.GiveOrDrop(player, item.Record.Good, 1);
        room.Save();
        return true;
    }

    /// <summary>The trader only takes as many items as make whole nuggets.</summary>
    void Sell(Player player, Client_Roguelike_ShopNpc request)
    {
        if (room.Find((uint)request.Objid) is not Structure { Record.Kind: Trader })
            return;
        var (wantedItem, itemsPerNugget) = WantedItem;
        var bags = inventory.BagsOf(player);
        // The client's numbers are held between 0 and the size of the stack. Empty slots and other
        // kinds of item count as 0.
        int brought = request.List.Sum(item =>
            bags.BagOf(item.Type)?.At(item.Slot) is { } stack && stack.Kind == wantedItem ? Math.Clamp(item.Num, 0, stack.Count) : 0);
        // With 3 items per nugget, 7 items give 2 nuggets and cost 6. A slot listed twice is
        // counted twice here, so it is Take that decides whether the player has enough.
        int nuggets = brought / itemsPerNugget;
        if (nuggets == 0 || !inventory.Take(player, wantedItem, nuggets * itemsPerNugget))
        {
            player.ShowMessage(NotEnoughItems);
            return;
        }
        inventory.GiveOrDrop(player, Money, nuggets);
        player.SetAnimationState("trade");
    }

    bool Repair(Player player)
    {
        // Checked before Pay, so that nobody is charged when nothing is worn.
        if (!inventory.NeedsRepair(player))
        {
            player.ShowMessage(NothingToRepair);
            return false;
        }
        if (!Pay(player, rules.Mending))
            return false;
        inventory.RepairAll(player);
        player.ShowMessage(Repaired);
        return true;
    }

    /// <summary>Each offer can be accepted once.</summary>
    void AcceptOffer(Player player, int index)
    {
        var stall = StallFor(player);
        if (!record.IsInCamp || index < 0 || index >= stall.Offers.Length || stall.Taken.Contains(index))
            return;
        // The index is a position in the stall, not in the rules: with Offers = [7, 2, 9, 4],
        // index 1 leads to rules.Offers[2].
        var offer = rules.Offers[stall.Offers[index]];
        if (!inventory.Take(player, offer.Needs))
            return;
        player.SetAnimationState("trade");
        // Taken holds positions in the stall, so Renew has to clear it together with the offers.
        stall.Taken.Add(index);
        inventory.GiveOrDrop(player, offer.Good, offer.Count);
        room.Save();
    }

    /// <summary>Each player has their own offers. Otherwise, teammates could change them while the player is choosing.</summary>
    OffersRecord StallFor(Player player)
    {
        if (!record.Camp.Stall.TryGetValue(player.RoleId, out var stall))
            record.Camp.Stall[player.RoleId] = stall = new OffersRecord();
        if (stall.Offers.Length == 0)
            Renew(stall);
        return stall;
    }

    void Renew(OffersRecord stall)
    {
        // OrderBy is stable and false sorts before true: offers that aren't in the stall come
        // first, in shuffled order, and old ones only fill the gaps. With 6 offers and 0 to 3 in
        // the stall, the next draw is 4, 5 and two of the old.
        stall.Offers = [.. Enumerable.Range(0, rules.Offers.Length).Shuffle().OrderBy(stall.Offers.Contains).Take(OffersInCamp)];
        stall.Taken.Clear();
        room.Save();
    }

    void SendOffers(Player player)
    {
        var stall = StallFor(player);
        player.Send(ServerMessageID.ServerRoguelikeRequireRsp, new Server_Roguelike_Require_Rsp
        {
            RefreshDayTimes = stall.Renewals,
            RoguelikeRequireList = { stall.Offers.Select((offer, index) => Describe(rules.Offers[offer], stall.Taken.Contains(index))) },
        });
    }

    static Roguelike_Require_List Describe(Offer offer, bool isTaken) => new()
    {
        RewardPrefabRare = (uint)offer.Rarity, IsbuyPrefab = isTaken, RewardItem = Describe(offer.Good, offer.Count),
        RequireList = { offer.Needs.Select(need => Describe(need.Key, need.Value)) },
    };

    static Roguelike_CampShop_Prefab Describe(string item, int count) => new() { PrefabId = ItemKind.Of(item).Id, PrefabNum = (uint)count };

    /// <summary>
    /// Tells the player when the gold is short, so callers just stop on false. They call it before
    /// they hand anything over.
    /// </summary>
    bool Pay(Player player, int nuggets)
    {
        if (!inventory.Take(player, Money, nuggets))
        {
            player.ShowMessage(NotEnoughGold);
            return false;
        }
        player.SetAnimationState("trade");
        return true;
    }
}
