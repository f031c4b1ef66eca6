using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>
/// What grows at home, or comes together there, until somebody harvests it. That goes on while nobody is there. Who feeds a plant
/// lets it grow twice as fast for a while.
/// </summary>
sealed class Farming : RoomSystem
{
    const string Fertilizer = "bone";
    const double BoostDuration = 300;
    const int MaxBoosts = 2;

    /// <summary>Each day has its good, of which all harvests bring so many times as much.</summary>
    const int BonusFactor = 2;

    /// <summary>As clients number what goes on at home.</summary>
    const uint HarvestActivity = 1;

    /// <summary>From the middle of a plot of soil to its edge.</summary>
    const float PlotRadius = 1.6f;

    static readonly string[] bonusItems = ["carrot", "feather", "wheat"];

    readonly Room room;
    readonly Structures structures;
    readonly Inventory inventory;

    /// <summary>What was harvested.</summary>
    readonly Daily<Dictionary<string, int>> today;
    readonly IntervalTimer timer = new(1);

    public Farming(Room room, PlayerActions actions, Structures structures, Inventory inventory)
    {
        (this.room, this.structures, this.inventory) = (room, structures, inventory);
        today = room.Record.Part<Daily<Dictionary<string, int>>>("yields");
        actions.On(Com_Actions.Harvest, (player, entity, _) => entity is Structure structure && Harvest(player, structure));
        actions.On(Com_Actions.Fertilize, (player, entity, request) =>
            entity is Structure structure && Fertilize(player, structure, request.CondItemObjId));
        room.On(ClientMessageID.ClientManufactureInstanceReq, Client_Manufacture_Instance_Req.Parser, Plant, fromGuests: false);
    }

    string BonusItem => bonusItems[room.Day % bonusItems.Length];

    /// <summary>Who comes home sees at once what has grown.</summary>
    public override void Enter(Player player)
    {
        timer.MakeDue();
        if (player.IsGuest)
            return;
        player.Send(ServerMessageID.ServerTodayHomeResCount, new Server_Today_Home_Res_Count
        {
            HomeRes =
            {
                today.On(room.Day)
                    .Select(item => new Server_Today_Home_Res_Count.Types.HomeRes { Itemid = ItemKind.OfSaved(item.Key).Id, Num = (uint)item.Value }),
            },
        });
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
        player.Send(ServerMessageID.ServerGetHomeBuildingSpeed, new Server_Get_HomeBuilding_Speed
        {
            List =
            {
                from structure in structures.All
                where structure.Record.Crop?.FasterUntil > room.UnixTime
                select new homebuild_speed_list
                {
                    Name = structure.Record.Kind, ObjId = (int)structure.Id,
                    Time = (int)Math.Min(structure.Record.Crop!.FasterUntil - room.UnixTime, BoostDuration),
                    Usetimes = structure.Record.Crop.Helped, Alltimes = MaxBoosts,
                },
            },
        });
    }

    public override void Tick(double seconds)
    {
        if (!timer.IsDue(seconds))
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
        if (inventory.BagsOf(player).Find((int)request.InstanceId).Stack?.ItemKind is not { Grows: not "" } seeds)
            return;
        const float arm = 4;
        var (wanted, here) = (new Vector2(request.X, request.Z) / 100, player.PositionAt(room.Now));
        var bed = FindPlantingPlace(seeds.Grows, Vector2.Distance(wanted, here) < arm ? wanted : here);
        bool planted = bed != null && inventory.Take(player, seeds.Name, 1);
        if (planted)
            structures.Add(StructureRecord.At(seeds.Grows, bed!.Value));
        player.Send(ServerMessageID.ServerManufactureRsp, new Server_Manufacture_Rsp
        {
            RecipeName = seeds.Grows, Ret = (int)(planted ? make_result.MakeSuccess : make_result.MakePosInvalid),
        });
    }

    /// <summary>Plants stand in rows, a step from each other. None when nothing is free nearby.</summary>
    Vector2? FindPlantingPlace(string plant, Vector2 middle)
    {
        const int reach = 2;
        var beds =
            from x in Enumerable.Range(-reach, 2 * reach + 1)
            from y in Enumerable.Range(-reach, 2 * reach + 1)
            let bed = new Vector2(MathF.Round(middle.X) + x, MathF.Round(middle.Y) + y)
            where structures.HasRoom(plant, bed) && structures.All.All(other => !other.BlocksBuilding || Vector2.Distance(other.Position, bed) >= 1)
            orderby Vector2.DistanceSquared(bed, middle)
            select (Vector2?)bed;
        return beds.FirstOrDefault();
    }

    void Grow(Structure structure, Production yield)
    {
        double now = room.UnixTime;
        var crop = structure.Record.Crop!;
        var (animation, ripe) = (structure.Animation, structure.RipePortions);
        double age = Math.Max(0, now - crop.Since);
        crop.FasterUntil = Math.Min(crop.FasterUntil, now + BoostDuration); // The clock may have been put back.
        double twice = Math.Clamp(crop.FasterUntil - crop.Since, 0, age);
        (crop.Grown, crop.Since) = (Math.Min(crop.Grown + age * SoilFactorAt(structure) + twice, yield.Seconds * yield.Most), now);
        if (structure.Animation == animation && structure.RipePortions == ripe)
            return;
        structure.SendChange();
        if (structure.RipePortions == yield.Most && yield.Most > 1)
        {
            room.Broadcast(ServerMessageID.ServerHomebuildingFullNtf, new Server_HomebuildingFullNtf
            {
                Name = structure.Record.Kind, Id = structure.Id, X = structure.Record.X, Z = structure.Record.Z, Res = (uint)yield.Most,
            });
        }
    }

    /// <returns>So many times as fast as elsewhere it grows there.</returns>
    double SoilFactorAt(Structure plant) => room.Near(plant.Position).OfType<Structure>()
        .Where(plot => plot.Kind.Soil > 0 && Vector2.Distance(plot.Position, plant.Position) < PlotRadius)
        .Select(plot => plot.Kind.Soil).DefaultIfEmpty(1).Max();

    bool Harvest(Player player, Structure structure)
    {
        if (structure.Kind.Yield is not { } yield || structure.RipePortions is not (> 0 and var portions))
            return false;
        var crop = structure.Record.Crop!;
        foreach (var (item, count) in yield.Goods)
        {
            int won = count * portions * (item == BonusItem ? BonusFactor : 1) - (item == yield.Main ? crop.Taken : 0);
            inventory.GiveOrDrop(player, item, won);
            today.On(room.Day)[item] = today.On(room.Day).GetValueOrDefault(item) + won;
            player.Send(ServerMessageID.ServerObtainHomeRes, new Server_Obtain_Home_Res { Itemid = ItemKind.Of(item).Id, ObtainNum = (uint)won });
        }
        (crop.Grown, crop.Helped, crop.Taken) = (crop.Grown - portions * yield.Seconds, 0, 0);
        if (yield.Once)
            structures.Remove(structure);
        else
            structure.SendChange();
        room.Save();
        return true;
    }

    /// <param name="itemId">Of what the player gives it.</param>
    bool Fertilize(Player player, Structure structure, int itemId)
    {
        if (structure is not { Kind.Yield: not null, RipePortions: 0 })
            return false;
        var crop = structure.Record.Crop!;
        if (crop.Helped == MaxBoosts || crop.FasterUntil > room.UnixTime
            || inventory.BagsOf(player).Find(itemId).Stack?.Kind != Fertilizer || !inventory.Take(player, Fertilizer, 1))
            return false;
        crop.FasterUntil = room.UnixTime + BoostDuration;
        crop.Helped++;
        room.Save();
        player.Send(ServerMessageID.ServerBuildingSpeedbuff, new Server_Building_Speedbuff
        {
            ObjId = structure.Id, BuildingId = Plan.Of(structure.Record.Kind)!.Id, Duration = (uint)BoostDuration, Num = 1,
            Usetimes = (uint)crop.Helped, Alltimes = MaxBoosts,
        });
        return true;
    }
}
