using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>The owner of a home builds, moves and removes structures. Removed ones are stored, and can be placed again for free.</summary>
sealed class Building(
    Room room, PlayerMovement movement, Areas areas, Structures structures, Inventory inventory, Quests quests) : RoomSystem
{
    /// <summary>Clients build a structure with this id to remove the floor.</summary>
    const uint BareGround = 0;

    const double SecondsToArrive = 3;

    readonly FloorTiles floors = new(room, areas);
    readonly HomeProgress progress = HomeProgress.Of(room);

    /// <summary>How many of each kind are stored.</summary>
    readonly Dictionary<string, uint> storedCounts = room.Record.Part<Dictionary<string, uint>>("store");

    /// <summary>How far stored plants and other producing structures have grown, by kind.</summary>
    readonly Dictionary<string, List<CropRecord>> storedCrops = room.Record.Part<Dictionary<string, List<CropRecord>>>("begun");

    /// <summary>The looks that the owner has chosen for stored structures, by kind.</summary>
    readonly Dictionary<string, List<string>> storedLooks = room.Record.Part<Dictionary<string, List<string>>>("looks");
    readonly Layouts.LayoutsRecord layouts = room.Record.Part<Layouts.LayoutsRecord>("layouts");

    /// <summary>The owner who has just arrived, and when.</summary>
    (Player Player, double Time)? arrival;

    public override void Start()
    {
        quests.CountStructures = (player, kind) => player.IsGuest
            ? 0 : structures.All.Count(structure => Plan.IsVersionOf(structure.Record.Kind, kind));
        room.On(ClientMessageID.ClientHomeBuildReq, Client_Home_Build_Req.Parser, (player, request) =>
        {
            player.Send(ServerMessageID.ServerHomeBuildRsp, Build(player, request));
            SendStore(player);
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
                        Res = (uint)structure.RipePortions,
                    },
                },
            }), fromGuests: false);
    }

    /// <summary>The client's codes.</summary>
    enum Result
    {
        Done,
        NoRoom,
        NotEnough,
        NotFound,
        NotEmpty,
        Locked,
    }

    public override void Enter(Player player)
    {
        floors.SendTiles(player);
        if (player.IsGuest)
            return;
        SendStore(player);
        arrival = (player, room.Now);
    }

    /// <summary>
    /// Quests that lead home end a moment after the arrival. Earlier, the client would still be loading, and show no messages.
    /// </summary>
    public override void Tick(double seconds)
    {
        if (arrival is not { } owner || room.Now - owner.Time < SecondsToArrive)
            return;
        arrival = null;
        if (room.Players.Contains(owner.Player))
            quests.Reach(owner.Player, "home");
    }

    /// <summary>
    /// Handles removals first, so that they make room for the rest. Requests for a layout that isn't in use any more are rejected.
    /// </summary>
    /// <returns>The result of each request.</returns>
    public Server_Home_Build_Rsp Build(Player player, Client_Home_Build_Req request)
    {
        bool isCurrentLayout = request.LayoutId == 0 || request.LayoutId == layouts.Current;
        bool isChanged = false;
        var response = new Server_Home_Build_Rsp();
        foreach (var piece in request.Recycle)
            response.RecycleErrorCode.Add(Handle(piece.ObjId, () => Store(piece.ObjId)));
        foreach (var piece in request.Move)
            response.MoveErrorCode.Add(Handle(piece.ObjId, () => Move(piece)));
        foreach (var piece in request.Build)
            response.BuildErrorCode.Add(Handle(piece.BuildingId, () => Place(player, piece, stored: false)));
        foreach (var piece in request.Place)
            response.PlaceErrorCode.Add(Handle(piece.BuildingId, () => Place(player, piece, stored: true)));
        if (isChanged)
            player.SetAnimationState("build");
        room.ForEach(room.Players, movement.MoveAside);
        room.Save();
        player.Save();
        return response;

        Server_Home_Build_Rsp.Types.builderror Handle(uint id, Func<Result> execute)
        {
            var result = isCurrentLayout ? execute() : Result.NotFound;
            isChanged |= result == Result.Done;
            return new() { Id = (int)id, Ret = (int)result };
        }
    }

    /// <param name="stored">Whether to take it from the store instead of paying for it.</param>
    Result Place(Player player, Client_Home_Build_Req.Types.buildinfo piece, bool stored)
    {
        if (piece.BuildingId == BareGround)
            return RemoveFloor(piece.X, piece.Z);
        string kind = Plan.KindOf(piece.BuildingId);

        // A structure that needs no materials can't be built, only upgraded from another one.
        if (Plan.Of(kind) is not { } plan || (!stored && plan.Needs.Count == 0))
            return Result.NotFound;
        if (stored ? storedCounts.GetValueOrDefault(kind) == 0 : !inventory.Has(player, plan.Needs))
            return Result.NotEnough;
        if (!stored && (plan.Level > progress.Level || (plan.Lesson > 0 && !progress.Learned.Contains(kind))))
            return Result.Locked;
        bool isFloor = plan.Ground != 0;
        if (isFloor ? !floors.HasRoom(kind, piece.X, piece.Z) : !structures.HasRoom(kind, new Vector2(piece.X, piece.Z) / 100))
            return Result.NoRoom;
        var record = stored ? TakeFromStore(kind)! : new StructureRecord(kind, 0, 0);
        if (!stored)
            inventory.Take(player, plan.Needs);
        if (!isFloor)
            structures.Build(record, piece.X, piece.Z, piece.Dir);
        else if (floors.Add(kind, piece.X, piece.Z) is { } replaced)
            AddToStore(replaced);
        if (!stored)
            quests.AddProgress(player, kind, 1);
        return Result.Done;
    }

    Result RemoveFloor(int x, int z)
    {
        if (floors.Remove(x, z) is not { } kind)
            return Result.NotFound;
        AddToStore(kind);
        return Result.Done;
    }

    Result Move(Client_Home_Build_Req.Types.moveinfo piece)
    {
        if (room.Find(piece.ObjId) is not Structure structure || Plan.Of(structure.Record.Kind) == null)
            return Result.NotFound;
        if (!structures.HasRoom(structure.Record.Kind, new Vector2(piece.X, piece.Z) / 100, structure))
            return Result.NoRoom;
        structures.Remove(structure);
        structures.Build(structure.Record, piece.X, piece.Z, piece.Dir);
        return Result.Done;
    }

    Result Store(uint id)
    {
        if (room.Find(id) is not Structure structure || Plan.Of(structure.Record.Kind) == null)
            return Result.NotFound;
        return Store(structure) ? Result.Done : Result.NotEmpty;
    }

    /// <returns>False if there is something in it.</returns>
    public bool Store(Structure structure)
    {
        if (!structure.IsEmpty)
            return false;
        structures.Remove(structure);
        AddToStore(structure.Record.Kind);
        if (structure.Record.Crop is { } crop)
            storedCrops[structure.Record.Kind] = [.. storedCrops.GetValueOrDefault(structure.Record.Kind, []), crop];
        if (structure.Record.Look != "")
            storedLooks[structure.Record.Kind] = [.. storedLooks.GetValueOrDefault(structure.Record.Kind, []), structure.Record.Look];
        return true;
    }

    /// <summary>Takes a structure from the store. A plant continues to grow where it stopped.</summary>
    /// <returns>Null if none of this kind is stored.</returns>
    public StructureRecord? TakeFromStore(string kind)
    {
        if (storedCounts.GetValueOrDefault(kind) == 0 || Plan.Of(kind) == null)
            return null;
        storedCounts[kind]--;
        var crop = storedCrops.GetValueOrDefault(kind)?.FirstOrDefault();
        if (crop != null)
            storedCrops[kind].Remove(crop);
        string look = storedLooks.GetValueOrDefault(kind)?.FirstOrDefault() ?? "";
        if (look != "")
            storedLooks[kind].Remove(look);
        return new StructureRecord(kind, 0, 0) { Crop = crop == null ? null : crop with { Since = room.UnixTime }, Look = look };
    }

    void AddToStore(string kind) => storedCounts[kind] = storedCounts.GetValueOrDefault(kind) + 1;

    public void SendStore(Player player) => player.Send(ServerMessageID.ServerHomeBuildingBag, new Server_Home_Building_Bag
    {
        Allitems =
        {
            storedCounts.Where(stored => stored.Value > 0 && Plan.Of(stored.Key) != null)
                .Select((stored, index) => new Server_Home_Building_Bag.Types.bagitem
                {
                    BuildingId = Plan.Of(stored.Key)!.Id, Num = stored.Value, Index = (uint)index + 1,
                }),
        },
    });
}
