/*
 * Keeps a growth record for each producing structure and advances it by elapsed time rather than
 * by counting ticks, so a gap between updates is caught up in one step. Tick passes each structure
 * with a yield to Grow about once a second, and Enter and Fertilize make the timer due so that the
 * next Tick does it sooner. Plant trades seeds for a new structure, Fertilize extends the boost
 * that Grow reads, and Harvest hands out ripe portions and takes their growth off the record. The
 * daily totals and the bonus item both follow the room's day.
 */
using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>
/// Plants and structures at home that produce something, even while nobody is there. Fertilizer makes a plant grow twice as fast for a
/// while.
/// </summary>
sealed class Farming(Room room, PlayerActions actions, Structures structures, Inventory inventory) : RoomSystem
{
    const string Fertilizer = "bone";
    const double BoostDuration = 300;
    /// <summary>
    /// The limit applies between two harvests, because Harvest sets Helped back to 0.
    /// </summary>
    const int MaxBoosts = 2;

    /// <summary>Each day, one item has a bonus: players harvest this many times as much of it.</summary>
    const int BonusFactor = 2;

    /// <summary>The client's code for this bonus.</summary>
    const uint HarvestActivity = 1;

    /// <summary>The radius of a plot of soil.</summary>
    const float PlotRadius = 1.6f;

    static readonly string[] bonusItems = ["carrot", "feather", "wheat"];

    /// <summary>By item: how many were harvested.</summary>
    readonly Daily<Dictionary<string, int>> harvestedToday = room.Record.Part<Daily<Dictionary<string, int>>>("yields");
    readonly IntervalTimer timer = new(1);

    /// <summary>The day whose harvests and bonus players know.</summary>
    int day = room.Day;

    public override void Start()
    {
        actions.On(Com_Actions.Harvest, (player, entity, _) => entity is Structure structure && Harvest(player, structure));
        actions.On(Com_Actions.Fertilize, (player, entity, request) =>
            entity is Structure structure && Fertilize(player, structure, request.CondItemObjId));
        room.On(ClientMessageID.ClientManufactureInstanceReq, Client_Manufacture_Instance_Req.Parser, Plant, fromGuests: false);
    }

    /// <summary>
    /// The items take turns by day number: day 7 gives 7 % 3 = 1, so feather.
    /// </summary>
    string BonusItem => bonusItems[room.Day % bonusItems.Length];

    /// <summary>Updates the plants at once, so that players see what has grown.</summary>
    public override void Enter(Player player)
    {
        timer.MakeDue();
        if (player.IsGuest)
            return;
        // Guests never get here, and Tick leaves them out of the daily messages as well.
        SendDay(player);
        player.Send(ServerMessageID.ServerGetHomeBuildingSpeed, new Server_Get_HomeBuilding_Speed
        {
            List =
            {
                from structure in structures.All
                where structure.Record.Crop?.FasterUntil > room.UnixTime
                select new homebuild_speed_list
                {
                    Name = structure.Record.Kind, ObjId = (int)structure.Id,
                    Time = (int)(structure.Record.Crop!.FasterUntil - room.UnixTime),
                    Usetimes = structure.Record.Crop.Helped, Alltimes = MaxBoosts,
                },
            },
        });
    }

    /// <summary>
    /// A new day is announced before anything grows. Structures without a yield are skipped, as
    /// Grow needs one.
    /// </summary>
    public override void Tick(double seconds)
    {
        if (!timer.IsDue(seconds))
            return;
        if (day != room.Day)
        {
            day = room.Day;
            room.ForEach(room.Players.Where(static player => !player.IsGuest), SendDay);
        }
        room.ForEach(structures.All, structure =>
        {
            if (structure.Kind.Yield is { } yield)
                Grow(structure, yield);
        });
    }

    /// <summary>Sends what was harvested today, and today's bonus if there is anything to harvest it from.</summary>
    void SendDay(Player player)
    {
        player.Send(ServerMessageID.ServerTodayHomeResCount, new Server_Today_Home_Res_Count
        {
            HomeRes =
            {
                harvestedToday.On(room.Day)
                    .Select(item => new Server_Today_Home_Res_Count.Types.HomeRes { Itemid = ItemKind.OfSaved(item.Key).Id, Num = (uint)item.Value }),
            },
        });
        // The comparison with true also covers structures without a yield, where the result is
        // null.
        if (!structures.All.Any(structure => structure.Kind.Yield?.Goods.ContainsKey(BonusItem) == true))
            return;
        player.Send(ServerMessageID.ServerHomeActivity, new Server_Home_Activity
        {
            Activities =
            {
                new Server_Home_Activity.Types.ActivityInfo
                {
                    ActivityType = HarvestActivity, ActivityConfig = $"{ItemKind.Of(BonusItem).Id},{BonusFactor}",
                },
            },
        });
    }

    /// <summary>
    /// Ignores the request without an answer if the item isn't in the player's bags or grows into
    /// nothing.
    /// </summary>
    void Plant(Player player, Client_Manufacture_Instance_Req request)
    {
        if (inventory.BagsOf(player).Find((int)request.InstanceId).Stack?.ItemKind is not { Grows: not "" } seeds)
            return;
        // The place is checked first, so that a rejected position doesn't cost a seed.
        bool planted = structures.CanBuild(player, seeds.Grows, request.X, request.Z) && inventory.Take(player, seeds.Name, 1);
        if (planted)
            structures.Build(new StructureRecord(seeds.Grows, 0, 0), request.X, request.Z, request.Direction);
        player.Send(ServerMessageID.ServerManufactureRsp, new Server_Manufacture_Rsp
        {
            RecipeName = seeds.Grows, Ret = (int)(planted ? make_result.MakeSuccess : make_result.MakePosInvalid),
        });
    }

    /// <summary>
    /// Brings the growth record up to the present and tells clients only if something visible has
    /// changed. The structure must have a crop.
    /// </summary>
    void Grow(Structure structure, Production yield)
    {
        double now = room.UnixTime;
        var crop = structure.Record.Crop!;
        // Read before the record changes, to be compared with the values afterwards.
        var (oldAnimation, oldPortions) = (structure.Animation, structure.RipePortions);
        // Without the lower limit of 0, a clock set back would undo growth and make the upper
        // limit of the Clamp below negative, which throws.
        double secondsSinceUpdate = Math.Max(0, now - crop.Since); // The system clock may have been corrected.
        // Only the part of the boost that falls into this interval counts. If 10 seconds have
        // passed and the boost ended after 4 of them, this is 4.
        double boostedSeconds = Math.Clamp(crop.FasterUntil - crop.Since, 0, secondsSinceUpdate);
        // The boost adds to the soil's effect instead of multiplying it: 10 seconds on soil with
        // factor 2, all boosted, give 10 * 2 + 10 = 30. Overlapping plots don't add up either,
        // since only the best one counts. The next line caps the sum at the full number of
        // portions, so a full structure gains nothing more.
        double grown = crop.Grown + secondsSinceUpdate * SoilFactorAt(structure) + boostedSeconds;
        (crop.Grown, crop.Since) = (Math.Min(grown, yield.Seconds * yield.Most), now);
        // After the last permitted boost this stays true even when the boost has run out, until a
        // harvest resets the count.
        bool isFertilized = crop.Helped == MaxBoosts || crop.FasterUntil > now;
        if (isFertilized != structure.IsFertilized)
        {
            structure.IsFertilized = isFertilized;
            structure.SendActions();
        }
        if (structure.Animation == oldAnimation && structure.RipePortions == oldPortions)
            return;
        structure.SendChange();
        // Reached only after a visible change, so a full structure doesn't announce itself at each
        // update. Structures with a single portion never do.
        if (structure.RipePortions == yield.Most && yield.Most > 1)
        {
            room.Broadcast(ServerMessageID.ServerHomebuildingFullNtf, new Server_HomebuildingFullNtf
            {
                Name = structure.Record.Kind, Id = structure.Id, X = structure.Record.X, Z = structure.Record.Z, Res = (uint)yield.Most,
            });
        }
    }

    /// <returns>How many times as fast the plant grows there.</returns>
    double SoilFactorAt(Structure plant) => structures.All
        .Where(plot => plot.Kind.Soil > 0 && Vector2.Distance(plot.Position, plant.Position) < PlotRadius)
        .Select(plot => plot.Kind.Soil).DefaultIfEmpty(1).Max();

    /// <summary>
    /// Takes all ripe portions at once and keeps the growth beyond them: with 60 seconds per
    /// portion, 2 portions leave 30 of 150 seconds. A boost that is still running goes on, as
    /// FasterUntil isn't touched.
    /// </summary>
    bool Harvest(Player player, Structure structure)
    {
        if (structure.Kind.Yield is not { } yield || structure.RipePortions is not (> 0 and var portions))
            return false;
        var crop = structure.Record.Crop!;
        // The bonus is applied before the stolen items are subtracted: 2 per portion, 3 portions,
        // a bonus of 2 and 1 stolen give 2 * 3 * 2 - 1 = 11.
        foreach (var (item, count) in yield.Goods)
        {
            // Guests may have stolen some of the main item.
            int harvested = count * portions * (item == BonusItem ? BonusFactor : 1) - (item == yield.Main ? crop.Taken : 0);
            inventory.GiveOrDrop(player, item, harvested);
            harvestedToday.On(room.Day)[item] = harvestedToday.On(room.Day).GetValueOrDefault(item) + harvested;
            player.Send(
                ServerMessageID.ServerObtainHomeRes, new Server_Obtain_Home_Res { Itemid = ItemKind.Of(item).Id, ObtainNum = (uint)harvested });
        }
        (crop.Grown, crop.Helped, crop.Taken) = (crop.Grown - portions * yield.Seconds, 0, 0);
        // Structures that yield once disappear with the harvest; others stay and grow again from
        // what is left.
        if (yield.Once)
            structures.Remove(structure);
        else
            structure.SendChange();
        room.Save();
        return true;
    }

    /// <param name="itemId">The item that the player uses.</param>
    bool Fertilize(Player player, Structure structure, int itemId)
    {
        // Something that has a ripe portion must be harvested before it can be fertilized.
        if (structure is not { Kind.Yield: not null, RipePortions: 0 })
            return false;
        var crop = structure.Record.Crop!;
        // Taking the fertilizer comes last because it uses the item up; a boost that is still
        // running can't be extended.
        if (crop.Helped == MaxBoosts || crop.FasterUntil > room.UnixTime
            || inventory.BagsOf(player).Find(itemId).Stack?.Kind != Fertilizer || !inventory.Take(player, Fertilizer, 1))
            return false;
        crop.FasterUntil = room.UnixTime + BoostDuration;
        crop.Helped++;
        // Lets the next Tick run Grow, which updates IsFertilized and sends the changed actions.
        timer.MakeDue();
        room.Save();
        player.Send(ServerMessageID.ServerBuildingSpeedbuff, new Server_Building_Speedbuff
        {
            ObjId = structure.Id, BuildingId = Plan.Of(structure.Record.Kind)!.Id, Duration = (uint)BoostDuration, Num = 1,
            Usetimes = (uint)crop.Helped, Alltimes = MaxBoosts,
        });
        return true;
    }
}
