/*
 * Stores up to four arrangements of a home's structures and rebuilds the room from one of them on
 * request. The layout in use lives in the room itself: its Spots are out of date until
 * CurrentSpots reads them anew, as SwitchTo, Create and Copy do when they need them, and Describe
 * looks at the structures directly. SwitchTo and Copy hand the wanted spots to Arrange, which
 * moves structures, fetches them from the store or puts them away. The handlers answer with the
 * result first, then with the layouts as they are now.
 */
using Tovrin;

namespace Servers;

/// <summary>
/// Owners can save several layouts of their home and switch between them. Structures that a layout doesn't have are stored, unless there is
/// something in them.
/// </summary>
sealed class Layouts(Room room, PlayerMovement movement, Structures structures, Building building) : RoomSystem
{
    const int MaxLayouts = 4;
    const int MaxNameLength = 20;

    const int InvalidName = 2;
    const int Full = 3;

    readonly LayoutsRecord record = room.Record.Part<LayoutsRecord>("layouts");

    public override void Start()
    {
        // The layout in use must be in the list, since SwitchTo looks it up without a check and
        // Create takes the highest id. Its Spots may start empty, as they are written before they
        // are read.
        if (record.All.Count == 0)
            record.All.Add(new Layout { Id = record.Current, Name = "1" });
        room.On(ClientMessageID.ClientChangeHomeLayoutReq, Client_Change_Home_Layout_Req.Parser, (player, request) =>
        {
            bool done = SwitchTo(request.LayoutId);
            player.Send(ServerMessageID.ServerChangeHomeLayoutRsp,
                new Server_Change_Home_Layout_Rsp { ErrorCode = done ? Done : Rejected, CurrLayoutId = record.Current });
            building.SendStore(player);
            SendLayouts(player);
        }, fromGuests: false);
        room.On(ClientMessageID.ClientCreateNewLayoutReq, Client_Create_New_Layout_Req.Parser, (player, request) =>
        {
            var created = Create(NameRules.Tidy(request.Name));
            // Create doesn't say why it failed. With four layouts the answer is Full, even if the
            // name is bad too.
            player.Send(ServerMessageID.ServerCreateNewLayoutRsp, new Server_Create_New_Layout_Rsp
            {
                ErrorCode = created != null ? Done : record.All.Count == MaxLayouts ? Full : InvalidName,
                NewLayout = created == null ? null : Describe(created),
            });
            SendLayouts(player);
        }, fromGuests: false);
        room.On(ClientMessageID.ClientRenameLayoutReq, Client_Rename_Layout_Req.Parser, (player, request) =>
        {
            var layout = Find(request.LayoutId);
            string name = NameRules.Tidy(request.NewName);
            int result = layout == null ? Rejected : WordFilter.IsValidName(name, MaxNameLength) ? Done : InvalidName;
            if (result == Done)
            {
                layout!.Name = name;
                room.Save();
            }
            player.Send(ServerMessageID.ServerRenameLayoutRsp, new Server_Rename_Layout_Rsp { ErrorCode = result });
            SendLayouts(player);
        }, fromGuests: false);
        room.On(ClientMessageID.ClientHomeLayoutOverlayReq, Client_Home_Layout_Overlay_Req.Parser, (player, request) =>
        {
            var (from, to) = (Find(request.Id1), Find(request.Id2));
            bool done = from != null && to != null;
            if (done)
                Copy(from!, to!);
            player.Send(ServerMessageID.ServerHomeLayoutOverlayRsp, new Server_Home_Layout_Overlay_Rsp { ErrorCode = done ? Done : Rejected });
            building.SendStore(player);
            SendLayouts(player);
        }, fromGuests: false);
    }

    /// <summary>Everything that was built, but not what belongs to the map.</summary>
    IEnumerable<Structure> Movable => structures.All.Where(structure => Plan.Of(structure.Record.Kind) != null);

    public override void Enter(Player player)
    {
        if (!player.IsGuest)
            SendLayouts(player);
    }

    Layout? Find(uint id) => record.All.Find(layout => layout.Id == id);

    /// <summary>The new layout starts as a copy of the current one.</summary>
    Layout? Create(string name)
    {
        if (record.All.Count == MaxLayouts || !WordFilter.IsValidName(name, MaxNameLength))
            return null;
        // Ids 1, 2 and 3 give 4. The room stays on its current layout.
        var created = new Layout { Id = record.All.Max(layout => layout.Id) + 1, Name = name, Spots = CurrentSpots() };
        record.All.Add(created);
        room.Save();
        return created;
    }

    bool SwitchTo(uint id)
    {
        if (Find(id) is not { } next)
            return false;
        // This comes before Current changes and Arrange moves anything, or the old layout would
        // lose its latest state. If id is the one in use, next is this same layout, and Arrange
        // finds everything in place.
        Find(record.Current)!.Spots = CurrentSpots();
        record.Current = id;
        Arrange(next.Spots);
        return true;
    }

    void Copy(Layout from, Layout to)
    {
        // The saved spots of the layout in use are out of date, so the room is read instead.
        // Otherwise the list is copied, so that the two layouts don't share one.
        to.Spots = from.Id == record.Current ? CurrentSpots() : [.. from.Spots];
        if (to.Id == record.Current)
            Arrange(to.Spots);
        room.Save();
    }

    /// <summary>The current state of the layout in use.</summary>
    List<Spot> CurrentSpots()
    {
        // Structures that can contain items get an id, so that Arrange recognizes them.
        foreach (var structure in Movable.Where(static structure => structure.Kind.Places > 0 && structure.Record.Piece == 0))
            structure.Record.Piece = Random.Shared.NextInt64(long.MaxValue) + 1;
        // Spots copy the Piece, so the loop above has to come first. It draws from 1 up, as 0
        // means no id.
        return [.. Movable.Select(structure => Spot.Of(structure.Record))];
    }

    /// <summary>
    /// Moves as little as possible. Structures with contents return to their own place, so that players find their items where they left
    /// them.
    /// </summary>
    void Arrange(List<Spot> spots)
    {
        // Both are copies: Fill removes from openSpots, which would otherwise erase the saved
        // layout, and structures come and go meanwhile.
        var (openSpots, remaining) = (spots.ToList(), Movable.ToList());
        // The strictest match goes first: same id, then same place and kind, then same kind. With
        // chairs at X 0 and 500 and spots at 500 and 800, the second pass keeps the chair at 500
        // and the third moves the other to 800. The third pass alone would move both.
        Fill(spot => spot.Piece == 0 ? null : remaining.Find(structure => structure.Record.Piece == spot.Piece));
        Fill(spot => remaining.Find(structure => (structure.Record.X, structure.Record.Z, structure.Record.Kind) == (spot.X, spot.Z, spot.Kind)));
        Fill(spot => remaining.Find(structure => structure.Record.Kind == spot.Kind));
        foreach (var spot in openSpots)
        {
            // A spot whose kind isn't in the store either stays empty.
            if (building.TakeFromStore(spot.Kind) is { } record)
                structures.Add(spot.ApplyTo(record));
        }
        // No open spot could have used these: the last pass leaves a spot open only when no
        // structure of its kind remains.
        foreach (var structure in remaining)
            building.Store(structure);
        room.ForEach(room.Players, movement.MoveAside);
        room.Save();

        // Moves a structure to each open spot for which one is found.
        void Fill(Func<Spot, Structure?> find) => openSpots.RemoveAll(spot =>
        {
            if (find(spot) is not { } found)
                return false;
            // Taken off the list at once, so that no other spot claims it.
            remaining.Remove(found);
            var record = spot.ApplyTo(found.Record);
            // Records compare by value, so a structure that already matches its spot isn't
            // touched.
            if (record != found.Record)
            {
                structures.Remove(found);
                structures.Add(record);
            }
            return true;
        });
    }

    void SendLayouts(Player player) => player.Send(ServerMessageID.ServerHomeLayoutInfo, new Server_Home_Layout_Info
    {
        CurrLayoutId = record.Current, HomeLayout = { record.All.Select(Describe) },
    });

    HomeLayout Describe(Layout layout)
    {
        // Spots of kinds that don't exist are skipped here, but stay in the saved layout.
        IEnumerable<(StructureRecord Record, uint Id)> buildings = layout.Id == record.Current
            ? Movable.Select(static structure => (structure.Record, structure.Id))
            : layout.Spots.Where(static spot => StructureKind.Exists(spot.Kind))
                .Select(static spot => (spot.ApplyTo(new StructureRecord(spot.Kind, 0, 0)), 0u));
        return new HomeLayout
        {
            LayoutId = layout.Id,
            Name = layout.Name,
            Buildings = { buildings.Select(static building => Describe(building.Record, building.Id)) },
        };
    }

    /// <param name="id">0 if the structure isn't in the room now.</param>
    static HomeLayout.Types.BuildInfo Describe(StructureRecord record, uint id)
    {
        string figure = Structure.FigureOf(record);
        return new()
        {
            X = record.X, Z = record.Z, Dir = record.Turn, Prefab = record.Kind, Build = figure, Bank = figure, ObjId = id,
        };
    }

    internal sealed class LayoutsRecord
    {
        /// <summary>
        /// Start gives the first layout this id.
        /// </summary>
        public uint Current { get; set; } = 1;

        public List<Layout> All { get; init; } = [];
    }

    internal sealed class Layout
    {
        public uint Id { get; init; }

        public required string Name { get; set; }

        /// <summary>The state when the layout was last in use.</summary>
        public List<Spot> Spots { get; set; } = [];
    }

    /// <summary>A structure in a saved layout.</summary>
    /// <param name="Right">See <see cref="StructureRecord.Right"/>.</param>
    internal sealed record Spot(string Kind, int X, int Z, int Turn, bool Right)
    {
        /// <summary>Null in old records.</summary>
        public string? Look { get; init; }

        /// <inheritdoc cref="StructureRecord.Piece"/>
        public long Piece { get; init; }

        /// <summary>
        /// A Spot leaves out the rest of the record, such as Crop. ApplyTo therefore starts from an
        /// existing record, keeps its look if the spot has none, and keeps its Piece unless that is
        /// 0.
        /// </summary>
        public static Spot Of(StructureRecord record) =>
            new(record.Kind, record.X, record.Z, record.Turn, record.Right) { Look = record.Look, Piece = record.Piece };

        /// <returns>The record of the same structure in this place.</returns>
        public StructureRecord ApplyTo(StructureRecord record) =>
            record with { X = X, Z = Z, Turn = Turn, Right = Right, Look = Look ?? record.Look, Piece = record.Piece == 0 ? Piece : record.Piece };
    }
}
