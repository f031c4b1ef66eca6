/*
 * Grows the yielding structures of a home by the clock and pays out their goods. About once a
 * second Tick has Grow bring each Crop up to the present, whether a second or a week has passed
 * since the last time. Harvest and Feed are reached through Deeds, Plant through a client's
 * request, and the first two change the same Crop that Grow advances. Enter makes the next Tick
 * due at once and, except to guests, tells the day's harvests, its plentiful good and which plants
 * are fed.
 */
using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>
/// What grows at home, or comes together there, until somebody harvests it. That goes on while nobody is there. Who feeds a plant
/// lets it grow twice as fast for a while.
/// </summary>
sealed class Fields : RoomSystem
{
    const string Food = "bone";
    /// <summary>
    /// In seconds, as it is added to UnixTime. The two feedings that MostHelp allows between
    /// harvests are worth about 600 seconds of extra growth.
    /// </summary>
    const double FasterFor = 300;
    const int MostHelp = 2;

    /// <summary>Each day has its good, of which all harvests bring so many times as much.</summary>
    const int Plenty = 2;

    /// <summary>As clients number what goes on at home.</summary>
    const uint Harvests = 1;

    /// <summary>From the middle of a plot of soil to its edge.</summary>
    const float PlotWidth = 1.6f;

    static readonly string[] plentiful = ["carrot", "feather", "wheat"];

    readonly Room room;
    readonly Structures structures;
    readonly Belongings belongings;

    /// <summary>What was harvested.</summary>
    readonly Daily<Dictionary<string, int>> today;
    readonly IntervalTimer beat = new(1);

    public Fields(Room room, Deeds deeds, Structures structures, Belongings belongings)
    {
        (this.room, this.structures, this.belongings) = (room, structures, belongings);
        today = room.Record.Part<Daily<Dictionary<string, int>>>("yields");
        deeds.On(Com_Actions.Harvest, (player, entity, _) => entity is Structure structure && Harvest(player, structure));
        deeds.On(Com_Actions.Fertilize, (player, entity, request) =>
            entity is Structure structure && Feed(player, structure, request.CondItemObjId));
        room.On(ClientMessageID.ClientManufactureInstanceReq, Client_Manufacture_Instance_Req.Parser, Plant, fromGuests: false);
    }

    /// <summary>
    /// The number of the day picks the good: day 7 gives 7 % 3 = 1, the feather. Reordering the
    /// list changes which day has which.
    /// </summary>
    string Plentiful => plentiful[room.Day % plentiful.Length];

    /// <summary>Who comes home sees at once what has grown.</summary>
    public override void Enter(Player player)
    {
        beat.MakeDue();
        if (player.IsGuest)
            return;
        player.Send(ServerMessageID.ServerTodayHomeResCount, new Server_Today_Home_Res_Count
        {
            HomeRes =
            {
                today.On(room.Day).Select(good => new Server_Today_Home_Res_Count.Types.HomeRes { Itemid = Good.InRecord(good.Key).Id, Num = (uint)good.Value }),
            },
        });
        player.Send(ServerMessageID.ServerHomeActivity, new Server_Home_Activity
        {
            Activities = { new Server_Home_Activity.Types.ActivityInfo { ActivityType = Harvests, ActivityConfig = $"{Good.Of(Plentiful).Id},{Plenty}" } },
        });
        player.Send(ServerMessageID.ServerGetHomeBuildingSpeed, new Server_Get_HomeBuilding_Speed
        {
            List =
            {
                from structure in structures.All
                where structure.Record.Crop?.FasterUntil > room.UnixTime
                select new homebuild_speed_list
                {
                    // Structures without a Crop fail the comparison above and don't get here. The
                    // cut to 300 matters when the clock was put back and Grow hasn't corrected
                    // FasterUntil yet.
                    Name = structure.Record.Kind, ObjId = (int)structure.Id,
                    Time = (int)Math.Min(structure.Record.Crop!.FasterUntil - room.UnixTime, FasterFor),
                    Usetimes = structure.Record.Crop.Helped, Alltimes = MostHelp,
                },
            },
        });
    }

    public override void Tick(double seconds)
    {
        if (!beat.IsDue(seconds))
            return;
        room.ForEach(structures.All, structure =>
        {
            if (structure.Kind.Yield is { } yield)
                Grow(structure, yield);
        });
    }

    /// <summary>What comes out of a bag is planted where the player wants it, if he stands near, or else beside him.</summary>
    void Plant(Player player, Client_Manufacture_Instance_Req request)
    {
        if (belongings.Of(player).Find((int)request.InstanceId).Stack?.Good is not { Grows: not "" } seeds)
            return;
        const float arm = 4;
        var (wanted, here) = (new Vector2(request.X, request.Z) / 100, player.PositionAt(room.Now));
        var bed = BedNear(seeds.Grows, Vector2.Distance(wanted, here) < arm ? wanted : here);
        // The bed is sought first, so that no seed is spent when there is none. If Take fails, the
        // client gets the same answer as for a bad place.
        bool planted = bed != null && belongings.Take(player, seeds.Name, 1);
        if (planted)
            structures.SetUp(StructureRecord.At(seeds.Grows, bed!.Value));
        player.Send(ServerMessageID.ServerManufactureRsp, new Server_Manufacture_Rsp
        {
            RecipeName = seeds.Grows, Ret = (int)(planted ? make_result.MakeSuccess : make_result.MakePosInvalid),
        });
    }

    /// <summary>Plants stand in rows, a step from each other. None when nothing is free nearby.</summary>
    Vector2? BedNear(string plant, Vector2 middle)
    {
        const int reach = 2;
        // Tries 25 whole-numbered places around the rounded middle, nearest first. For (3.4, 7.8),
        // x runs from 1 to 5 and y from 6 to 10, and (3, 8) is the first choice.
        var beds =
            from x in Enumerable.Range(-reach, 2 * reach + 1)
            from y in Enumerable.Range(-reach, 2 * reach + 1)
            let bed = new Vector2(MathF.Round(middle.X) + x, MathF.Round(middle.Y) + y)
            where structures.HasRoom(plant, bed) && structures.All.All(other => !other.BlocksBuilding || Vector2.Distance(other.Position, bed) >= 1)
            orderby Vector2.DistanceSquared(bed, middle)
            select (Vector2?)bed;
        // The cast to a nullable makes this null when no bed is free; a plain Vector2 would give
        // (0, 0), a real place.
        return beds.FirstOrDefault();
    }

    void Grow(Structure structure, Yield yield)
    {
        double now = room.UnixTime;
        // Harvest and Feed rely on this too: where the kind has a Yield, the record must have a
        // Crop.
        var crop = structure.Record.Crop!;
        var (picture, ripe) = (structure.Picture, structure.Ripe);
        double age = Math.Max(0, now - crop.Since);
        crop.FasterUntil = Math.Min(crop.FasterUntil, now + FasterFor); // The clock may have been put back.
        // The fed part of the elapsed time, which counts once more on top of the soil's rate. With
        // 100 seconds gone, 40 of them fed, and soil 2, Grown gains 100 * 2 + 40 = 240, up to the
        // limit of Most portions. SoilUnder takes the best plot in reach, or 1 without any. Since
        // moves to now in the same step, so no second counts twice.
        double twice = Math.Clamp(crop.FasterUntil - crop.Since, 0, age);
        (crop.Grown, crop.Since) = (Math.Min(crop.Grown + age * SoilUnder(structure) + twice, yield.Seconds * yield.Most), now);
        if (structure.Picture == picture && structure.Ripe == ripe)
            return;
        structure.TellChange();
        // Only a change gets this far, so the notice isn't repeated every second while the
        // structure stays full.
        if (structure.Ripe == yield.Most && yield.Most > 1)
        {
            room.Broadcast(ServerMessageID.ServerHomebuildingFullNtf, new Server_HomebuildingFullNtf
            {
                Name = structure.Record.Kind, Id = structure.Id, X = structure.Record.X, Z = structure.Record.Z, Res = (uint)yield.Most,
            });
        }
    }

    /// <returns>So many times as fast as elsewhere it grows there.</returns>
    double SoilUnder(Structure plant) => room.Near(plant.Position).OfType<Structure>()
        .Where(plot => plot.Kind.Soil > 0 && Vector2.Distance(plot.Position, plant.Position) < PlotWidth)
        .Select(plot => plot.Kind.Soil).DefaultIfEmpty(1).Max();

    bool Harvest(Player player, Structure structure)
    {
        if (structure.Kind.Yield is not { } yield || structure.Ripe is not (> 0 and var portions))
            return false;
        var crop = structure.Record.Crop!;
        foreach (var (good, count) in yield.Goods)
        {
            // Taken is subtracted after the doubling, and from the main good only: 3 for each of 2
            // portions on its day of plenty, with Taken at 1, gives 3 * 2 * 2 - 1 = 11.
            int won = count * portions * (good == Plentiful ? Plenty : 1) - (good == yield.Main ? crop.Taken : 0);
            belongings.GiveOrDrop(player, good, won);
            today.On(room.Day)[good] = today.On(room.Day).GetValueOrDefault(good) + won;
            player.Send(ServerMessageID.ServerObtainHomeRes, new Server_Obtain_Home_Res { Itemid = Good.Of(good).Id, ObtainNum = (uint)won });
        }
        (crop.Grown, crop.Helped, crop.Taken) = (crop.Grown - portions * yield.Seconds, 0, 0);
        // Growth beyond the harvested portions was kept above: 1500 less 2 portions of 600 leaves
        // 300. Helped is 0 again, so two more feedings are possible, while FasterUntil runs on.
        if (yield.Once)
            structures.TakeAway(structure);
        else
            structure.TellChange();
        room.Save();
        return true;
    }

    /// <param name="number">Of what the player gives it.</param>
    bool Feed(Player player, Structure structure, int number)
    {
        if (structure is not { Kind.Yield: not null, Ripe: 0 })
            return false;
        var crop = structure.Record.Crop!;
        // Take stands last because it spends the food, so whatever else can refuse must come
        // before it. Feedings don't overlap: the next has to wait until FasterUntil has passed.
        if (crop.Helped == MostHelp || crop.FasterUntil > room.UnixTime
            || belongings.Of(player).Find(number).Stack?.Kind != Food || !belongings.Take(player, Food, 1))
            return false;
        crop.FasterUntil = room.UnixTime + FasterFor;
        crop.Helped++;
        room.Save();
        player.Send(ServerMessageID.ServerBuildingSpeedbuff, new Server_Building_Speedbuff
        {
            ObjId = structure.Id, BuildingId = Plan.Of(structure.Record.Kind)!.Id, Duration = (uint)FasterFor, Num = 1,
            Usetimes = (uint)crop.Helped, Alltimes = MostHelp,
        });
        return true;
    }
}
