using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>
/// The owner of a home builds, moves and takes back. What he has taken back waits in the home's store, and costs nothing when
/// it is set up again.
/// </summary>
sealed class Building : RoomSystem
{
    /// <summary>Who builds it wants the floor away that lies there.</summary>
    const uint BareGround = 0;

    /// <summary>So much is done of a wish of each kind. Whoever is there hears of all of it, and clients wish for far less at once.</summary>
    const int Most = 1000;

    readonly Room room;
    readonly Areas areas;
    readonly Floors floors;
    readonly Structures structures;
    readonly Belongings belongings;
    readonly Errands errands;
    readonly Progress progress;

    /// <summary>By kind of structure: how many wait.</summary>
    readonly Dictionary<string, uint> store;

    /// <summary>By kind of structure: how far some of those had come that wait.</summary>
    readonly Dictionary<string, List<CropRecord>> begun;
    readonly Layouts.Arrangements layouts;

    public Building(Room room, Areas areas, Structures structures, Belongings belongings, Errands errands)
    {
        (this.room, this.areas, this.structures, this.belongings, this.errands) = (room, areas, structures, belongings, errands);
        floors = new Floors(room, areas);
        progress = Progress.Of(room);
        store = room.Record.Part<Dictionary<string, uint>>("store");
        begun = room.Record.Part<Dictionary<string, List<CropRecord>>>("begun");
        layouts = room.Record.Part<Layouts.Arrangements>("layouts");
        room.On(ClientMessageID.ClientHomeBuildReq, Client_Home_Build_Req.Parser, (player, request) =>
        {
            player.Send(ServerMessageID.ServerHomeBuildRsp, Build(player, request));
            TellStore(player);
        }, fromGuests: false);
        room.On(ClientMessageID.ClientGetAllHomebuildingIdReq, Client_Get_AllHomebuildingId_Req.Parser, (player, _) =>
            player.Send(ServerMessageID.ServerAllHomebuildingIdRsp, new Server_AllHomebuildingId_Rsp
            {
                AllHomebuilding =
                {
                    from structure in structures.All
                    where Plan.Of(structure.Record.Kind) != null
                    select new Server_AllHomebuildingId_Rsp.Types.NameIdPos
                    {
                        Name = structure.Record.Kind, Id = structure.Id, X = structure.Record.X, Z = structure.Record.Z,
                        Res = (uint)structure.Ripe,
                    },
                },
            }), fromGuests: false);
    }

    /// <summary>What becomes of each wish.</summary>
    enum Result
    {
        Done,
        NoRoom,
        TooLittle,
        NoSuchThing,
        NotEmpty,
        TooEarly,
    }

    public override void Enter(Player player)
    {
        floors.Tell(player);
        if (player.IsGuest)
            return;
        TellStore(player);
        errands.Did(player, "home", 1);
    }

    /// <summary>
    /// One after the other, so that what is taken away first makes room. Wishes for an arrangement that isn't in use any more would
    /// spoil the one that is.
    /// </summary>
    /// <returns>What becomes of each wish.</returns>
    public Server_Home_Build_Rsp Build(Player player, Client_Home_Build_Req request)
    {
        bool isHere = request.LayoutId == 0 || request.LayoutId == layouts.Current;
        bool isChanged = false;
        var answer = new Server_Home_Build_Rsp();
        foreach (var wish in request.Recycle.Take(Most))
            answer.RecycleErrorCode.Add(Answer(wish.ObjId, () => TakeBack(wish.ObjId)));
        foreach (var wish in request.Move.Take(Most))
            answer.MoveErrorCode.Add(Answer(wish.ObjId, () => Move(wish)));
        foreach (var wish in request.Build.Take(Most))
            answer.BuildErrorCode.Add(Answer(wish.BuildingId, () => SetUp(player, wish, stored: false)));
        foreach (var wish in request.Place.Take(Most))
            answer.PlaceErrorCode.Add(Answer(wish.BuildingId, () => SetUp(player, wish, stored: true)));
        if (isChanged)
            player.SetAnimationState("build");
        room.Save();
        player.Save();
        return answer;

        Server_Home_Build_Rsp.Types.builderror Answer(uint id, Func<Result> grant)
        {
            var result = isHere ? grant() : Result.NoSuchThing;
            isChanged |= result == Result.Done;
            return new() { Id = (int)id, Ret = (int)result };
        }
    }

    Result SetUp(Player player, Client_Home_Build_Req.Types.buildinfo wish, bool stored)
    {
        if (wish.BuildingId == BareGround)
            return TakeUp(wish.X, wish.Z);
        string kind = Plan.KindOf(wish.BuildingId);
        if (Plan.Of(kind) is not { } plan || (!stored && plan.Needs.Count == 0))
            return Result.NoSuchThing;
        if (stored ? store.GetValueOrDefault(kind) == 0 : !belongings.Has(player, plan.Needs))
            return Result.TooLittle;
        if (!stored && (plan.Level > progress.Level || (plan.Lesson > 0 && !progress.Learned.Contains(kind))))
            return Result.TooEarly;
        bool floor = plan.Ground != 0;
        if (floor ? !floors.HasRoom(kind, wish.X, wish.Z) : !HasRoom(plan, wish.X, wish.Z, self: null))
            return Result.NoRoom;
        var record = stored ? TakeOut(kind)! : new StructureRecord(kind, 0, 0);
        if (!stored)
            belongings.Take(player, plan.Needs);
        if (!floor)
            structures.SetUp(Turned(record with { X = wish.X, Z = wish.Z }, wish.Dir));
        else if (floors.Lay(kind, wish.X, wish.Z) is { } before)
            Keep(before);
        if (!stored)
            errands.Did(player, kind, 1);
        return Result.Done;
    }

    /// <summary>The floor there.</summary>
    Result TakeUp(int x, int z)
    {
        if (floors.TakeUp(x, z) is not { } kind)
            return Result.NoSuchThing;
        Keep(kind);
        return Result.Done;
    }

    Result Move(Client_Home_Build_Req.Types.moveinfo wish)
    {
        if (room.Find(wish.ObjId) is not Structure structure || Plan.Of(structure.Record.Kind) is not { } plan)
            return Result.NoSuchThing;
        if (!HasRoom(plan, wish.X, wish.Z, structure))
            return Result.NoRoom;
        structures.TakeAway(structure);
        structures.SetUp(Turned(structure.Record with { X = wish.X, Z = wish.Z }, wish.Dir));
        return Result.Done;
    }

    Result TakeBack(uint number)
    {
        if (room.Find(number) is not Structure structure || Plan.Of(structure.Record.Kind) == null)
            return Result.NoSuchThing;
        return TakeBack(structure) ? Result.Done : Result.NotEmpty;
    }

    /// <returns>False when there is something in it.</returns>
    public bool TakeBack(Structure structure)
    {
        if (!structure.IsEmpty)
            return false;
        structures.TakeAway(structure);
        Keep(structure.Record.Kind);
        if (structure.Record.Crop is { } crop)
            begun[structure.Record.Kind] = [.. begun.GetValueOrDefault(structure.Record.Kind, []), crop];
        return true;
    }

    /// <summary>It goes on growing where it had come to.</summary>
    /// <returns>None when there is none of the kind in the store.</returns>
    public StructureRecord? TakeOut(string kind)
    {
        if (store.GetValueOrDefault(kind) == 0 || Plan.Of(kind) == null)
            return null;
        store[kind]--;
        var crop = begun.GetValueOrDefault(kind)?.FirstOrDefault();
        if (crop != null)
            begun[kind].Remove(crop);
        return new StructureRecord(kind, 0, 0) { Crop = crop == null ? null : crop with { Since = room.UnixTime } };
    }

    void Keep(string kind) => store[kind] = store.GetValueOrDefault(kind) + 1;

    /// <summary>Clients show the same: all around it there is open ground, and nothing stands too near, except people.</summary>
    bool HasRoom(Plan plan, int x, int z, Structure? self)
    {
        const int grid = 50;
        const int corners = 8;
        var place = new Vector2(x, z) / 100;
        float space = plan.Space / 100f;
        if (x % grid != 0 || z % grid != 0 || !Carries(place))
            return false;
        for (int i = 0; i < corners; i++)
        {
            if (!Carries(place + Walk.Direction(i * 360 / corners) * (space - 0.05f)))
                return false;
        }
        return room.Near(place).All(other => other == self || !other.BlocksBuilding
            || Math.Max(space, other.Radius) < MathF.Floor(2 * Vector2.Distance(place, other.Position)) / 2);
    }

    bool Carries(Vector2 place) =>
        areas.IsOpen(place) && room.Terrain?.Value.GroundAt(place) is not (Ground.Impassable or >= Ground.Water);

    /// <summary>Two gates beside each other hang on their own posts, and one that ends a fence hangs on the fence.</summary>
    StructureRecord Turned(StructureRecord record, int turn)
    {
        turn = (int)MathF.Round(turn % 360 / 45f) * 45 % 360;
        var way = new Vector2(MathF.Sin(float.DegreesToRadians(turn)), MathF.Cos(float.DegreesToRadians(turn)));
        var along = new Vector2(MathF.Round(way.X), MathF.Round(way.Y));
        var place = new Vector2(record.X, record.Z) / 100;
        var (before, after) = (FenceAt(place - along), FenceAt(place + along));
        bool right = (before ?? after) is { } partner
            && (partner.Kind.IsGate ? !partner.Record.Right : before == null);
        return record with { Turn = turn, Right = right && StructureKind.Of(record.Kind).IsGate };
    }

    Structure? FenceAt(Vector2 place) =>
        room.Near(place).OfType<Structure>().FirstOrDefault(structure => structure.Kind.Joins && structure.Position == place);

    /// <summary>What waits there, and how many of each kind stand or lie outside.</summary>
    public void TellStore(Player player)
    {
        player.Send(ServerMessageID.ServerHomeBuildingBag, new Server_Home_Building_Bag
        {
            Allitems =
            {
                store.Where(stored => stored.Value > 0 && Plan.Of(stored.Key) != null).Select((stored, index) => new Server_Home_Building_Bag.Types.bagitem
                {
                    BuildingId = Plan.Of(stored.Key)!.Id, Num = stored.Value, Index = (uint)index + 1,
                }),
            },
        });
        var built = structures.All.Select(static structure => structure.Record.Kind).Concat(floors.Kinds)
            .Where(static kind => Plan.Of(kind) != null).CountBy(static kind => kind).ToDictionary();
        player.Send(ServerMessageID.ServerAlreadyBuildNums, new Server_Already_Build_Nums
        {
            BuildingNum =
            {
                built.Select(static kind => new Building_Num { Name = kind.Key, Num = (uint)kind.Value, Type = Plan.Of(kind.Key)!.Id }),
            },
            RecipeNum =
            {
                built.Keys.Union(store.Keys).Select(kind => new Recipe_Num
                {
                    RecipeName = kind, UseNum = (uint)built.GetValueOrDefault(kind), UnuseNum = store.GetValueOrDefault(kind),
                }),
            },
        });
    }
}
