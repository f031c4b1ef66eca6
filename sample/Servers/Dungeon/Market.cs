/*
 * Sells wares for gold, pays gold for the one kind of item that the floor's trader wants, and in
 * the camp swaps items for goods and mends belongings. The constructor registers the deeds and
 * messages that start these trades. What is on offer lives in the room's record: LayOut fills it
 * when it is missing and turns wares into entities, while PutAway removes only the entities.
 * Payment goes through belongings.Take, and goods are handed over only after it succeeds.
 */
using System.Numerics;
using Tovrin;
using Property = Tovrin.ValueType;

namespace Servers;

/// <summary>
/// Trade in the cellar. In one of its rooms wares lie around, and a trader wants something too; in the camp somebody has a few
/// offers, and mends what players have.
/// </summary>
sealed class Market : RoomSystem
{
    public const string Money = "gold";
    const string Trader = "stall";

    const int WaresInRoom = 3;
    const int OffersInCamp = 4;

    // Texts of the client's table.
    const int TooPoor = 85011;
    const int TooFew = 85012;
    const int AllWhole = 85013;

    static readonly MarketRules rules = MarketRules.Instance;

    readonly Room room;
    readonly Belongings belongings;
    readonly Structures structures;
    readonly CellarRecord record;

    /// <summary>The offers that each player was told last: a friend may have asked for others since.</summary>
    readonly Dictionary<Player, int[]> told = [];

    public Market(Room room, Deeds deeds, Belongings belongings, Structures structures)
    {
        (this.room, this.belongings, this.structures) = (room, belongings, structures);
        record = room.Record.Part<CellarRecord>("cellar");

        // What nobody trades in any more is no longer to be had.
        record.Wares?.RemoveAll(static ware => !rules.Wares.ContainsKey(ware.Good));
        // Offers holds indexes into rules.Offers, so a single index past the end discards the
        // whole selection. The empty array makes LayOut draw a new one for the camp.
        if (Array.Exists(record.Camp.Offers, static offer => offer >= rules.Offers.Length))
            record.Camp.Offers = [];
        deeds.On(Com_Actions.Buy, (player, entity, _) => entity is Ware ware && Buy(player, ware));
        deeds.On(Com_Actions.Repair, (player, _, _) => Mend(player));
        room.On(ClientMessageID.ClientRoguelikeShopNpc, Client_Roguelike_ShopNpc.Parser, Sell);
        room.On(ClientMessageID.ClientRoguelikeRequireReq, Client_Roguelike_Require_Req.Parser, (player, request) =>
        {
            // Ret counts places from 1, and 0 only asks for the list: 3 takes the offer at index
            // 2. The list is sent in either case, so the client sees the current state even after
            // a refused swap.
            if (request.Ret > 0)
                Take(player, (int)request.Ret - 1);
            TellOffers(player);
        });
        room.On(ClientMessageID.ClientRoguelikeCampShopRefreshReq, Client_Roguelike_CampShop_Refresh_Req.Parser, (player, _) =>
        {
            if (record.Camp.Renewals > 0)
            {
                // Lowered before the new draw, because LayOutOffers saves the room and so stores
                // both changes together.
                record.Camp.Renewals--;
                LayOutOffers();
            }
            TellOffers(player);
        });
    }

    /// <summary>What the trader wants, and how many for a nugget. It is the same on the whole floor.</summary>
    KeyValuePair<string, int> Wish => rules.Wishes.ElementAt((record.Seed + record.Floor) % rules.Wishes.Count);

    /// <summary>Clients open windows for these.</summary>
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
                PropertyInt = { Figures.Value(Property.PropRlshopPrice, Wish.Value) },
                PropertyString = { new Property_Info_String { Type = Property.PropRlshopNpcNeedItem, Value = Wish.Key } },
            },
        });
    }

    public override void Leave(Player player) => told.Remove(player);

    /// <summary>What somebody has bought there is gone for good.</summary>
    public void LayOut(Chamber chamber)
    {
        if (chamber.Kind == ChamberKind.Camp && record.Camp.Offers.Length == 0)
            LayOutOffers();
        if (chamber.Kind != ChamberKind.Shop)
            return;
        // Only null draws wares. A list emptied by purchases stays empty, so coming back doesn't
        // restock the room. For i = 0, 1 and 2, the factors -0.4, 0 and 0.4 put the wares in a row
        // across the room, stored in hundredths of a unit.
        record.Wares ??= [.. rules.Wares.Keys.Shuffle().Take(WaresInRoom).Select((good, i) =>
        {
            var place = chamber.Size.Middle + chamber.Size.Half * new Vector2((i - 1) * 0.4f, -0.3f);
            return new WareRecord(good, (int)(place.X * 100), (int)(place.Y * 100));
        })];
        foreach (var ware in record.Wares)
            room.Add(new Ware(ware));
    }

    /// <summary>The room becomes another one.</summary>
    public void PutAway()
    {
        // Copied first, because Remove changes the entities during the loop. The records stay, so
        // LayOut can bring back the same wares.
        foreach (var ware in room.Entities.OfType<Ware>().ToArray())
            room.Remove(ware);
    }

    bool Buy(Player player, Ware ware)
    {
        if (!Pays(player, ware.Price))
            return false;
        // Both the record and the entity must go: with the record left, the next LayOut would show
        // the bought ware again.
        record.Wares!.Remove(ware.Record);
        room.Remove(ware);
        belongings.GiveOrDrop(player, ware.Record.Good, 1);
        room.Save();
        return true;
    }

    /// <summary>The trader takes as much as makes whole nuggets.</summary>
    void Sell(Player player, Client_Roguelike_ShopNpc request)
    {
        if (room.Find((uint)request.Objid) is not Structure { Record.Kind: Trader })
            return;
        var (good, forOne) = Wish;
        var pockets = belongings.Of(player);
        // Each number is limited to what the slot holds, and slots with another item or none count
        // as 0.
        int brought = request.List.Sum(item =>
            pockets.Of(item.Type)?.At(item.Slot) is { } thing && thing.Kind == good ? Math.Clamp(item.Num, 0, thing.Count) : 0);
        // Integer division leaves the rest with the player: at 5 for one, 13 items give 2 nuggets
        // and cost 10.
        int nuggets = brought / forOne;
        if (nuggets == 0 || !belongings.Take(player, good, nuggets * forOne))
        {
            Say(player, TooFew);
            return;
        }
        belongings.GiveOrDrop(player, Money, nuggets);
        player.SetAnimationState("trade");
    }

    bool Mend(Player player)
    {
        // Checked before payment, so that nobody pays when nothing needs mending.
        if (!belongings.NeedsMending(player))
        {
            Say(player, AllWhole);
            return false;
        }
        if (!Pays(player, rules.Mending))
            return false;
        belongings.Mend(player);
        return true;
    }

    /// <summary>Each offer is there once. Nobody pays for one that he hasn't seen.</summary>
    void Take(Player player, int place)
    {
        var camp = record.Camp;
        // Compares the arrays by reference, not by content. Each draw creates a new array, so a
        // list told before a renewal no longer matches, and a player who was never told has null.
        if (record.Chamber != Chamber.Camp.Number || told.GetValueOrDefault(player) != camp.Offers
            || place < 0 || place >= camp.Offers.Length || camp.Taken.Contains(place))
            return;
        var offer = rules.Offers[camp.Offers[place]];
        if (!belongings.Take(player, offer.Needs))
            return;
        player.SetAnimationState("trade");
        camp.Taken.Add(place);
        belongings.GiveOrDrop(player, offer.Good, offer.Count);
        room.Save();
    }

    void LayOutOffers()
    {
        int[] all = [.. Enumerable.Range(0, rules.Offers.Length)];
        Random.Shared.Shuffle(all);
        // The range copies the first shuffled indexes into a new array, by which Take notices a
        // renewal. It throws if the rules have fewer than four offers.
        record.Camp.Offers = all[..OffersInCamp];
        // Taken holds places, not offers, so old entries would block the new offers at the same
        // places.
        record.Camp.Taken.Clear();
        room.Save();
    }

    void TellOffers(Player player)
    {
        told[player] = record.Camp.Offers;
        player.Send(ServerMessageID.ServerRoguelikeRequireRsp, new Server_Roguelike_Require_Rsp
        {
            RefreshDayTimes = record.Camp.Renewals,
            RoguelikeRequireList =
            {
                record.Camp.Offers.Select((offer, place) => Describe(rules.Offers[offer], record.Camp.Taken.Contains(place))),
            },
        });
    }

    static Roguelike_Require_List Describe(Offer offer, bool isTaken) => new()
    {
        RewardPrefabRare = (uint)offer.Rarity, IsbuyPrefab = isTaken, RewardItem = Describe(offer.Good, offer.Count),
        RequireList = { offer.Needs.Select(need => Describe(need.Key, need.Value)) },
    };

    static Roguelike_CampShop_Prefab Describe(string good, int count) => new() { PrefabId = Good.Of(good).Id, PrefabNum = (uint)count };

    /// <summary>
    /// When this returns true, the nuggets are already gone, so callers must make their other
    /// checks before it.
    /// </summary>
    bool Pays(Player player, int nuggets)
    {
        if (!belongings.Take(player, Money, nuggets))
        {
            Say(player, TooPoor);
            return false;
        }
        player.SetAnimationState("trade");
        return true;
    }

    static void Say(Player player, int text) => player.Send(ServerMessageID.ServerToastNtf, new Server_Toast_Ntf { ToastId = text });
}
