using System.Numerics;
using System.Text.Json.Serialization;
using Tovrin;
using Property = Tovrin.ValueType;

namespace Servers;

/// <summary>Something that was built, such as a chest, a fence or a house.</summary>
sealed class Structure : StaticEntity
{
    /// <summary>The collision type of structures that players walk over. Clients allow building on them.</summary>
    public const int Passable = (int)Collision_Type.Flyers;

    // The client's codes for how structures are placed: lying on the ground, in a fence, or upright with an image that looks flat.
    const int LiesOnGround = 1;
    const int BelongsToFence = 3;
    const int HasFlatImage = 6;

    /// <summary>The client's code for figures with eight sides.</summary>
    const int FromEightSides = 3;

    readonly Dictionary<ulong, Bag> shares;

    public Structure(StructureRecord record) : base(new Vector2(record.X, record.Z) / 100)
    {
        Record = record;
        Bag = CreateBag(record.Things);
        shares = record.Shares.ToDictionary(share => share.Key, share => CreateBag(share.Value));
        Bags = [Bag, .. shares.Values];
        Sitters = new uint[Kind.Seats];
        Edge = Array.ConvertAll(Kind.Edge, part => new PlotEdge(this, part));
    }

    public StructureRecord Record { get; }

    public bool IsEmpty => Record is { Things.Count: 0, Meal: null } && RipePortions == 0;

    public StructureKind Kind => StructureKind.Of(Record.Kind);

    /// <summary>The shared contents.</summary>
    public Bag Bag { get; }

    /// <summary>Includes the bags that belong to one player each.</summary>
    public List<Bag> Bags { get; }

    public PlotEdge[] Edge { get; }

    public override bool BlocksBuilding => Kind.Soil == 0;

    /// <summary>The number of portions that can be harvested.</summary>
    public int RipePortions => (int)Portions;

    /// <summary>The animation that clients play now.</summary>
    public string Animation => Record.Meal != null ? Kind.Busy
        : Kind.IsGate ? (Record.Right ? Kind.Right : Kind.Picture) + (IsOpen ? "_open" : "")
        : Kind.Yield is { Stages: { Length: > 0 } stages } ? stages[(int)(Math.Min(Portions, 1) * (stages.Length - 1))]
        : Kind.Picture;

    /// <summary>Whether somebody is at the gate.</summary>
    public bool IsOpen { get; set; }

    /// <summary>The entity id of the player on each seat; 0 if it is free.</summary>
    public uint[] Sitters { get; }

    public Property_Info_String SittersProperty => new() { Type = Property.PropSitPlayers, Value = string.Join(';', Sitters) };

    protected override string Figure => FigureOf(Record);

    /// <summary>Whether more fertilizer has no effect now.</summary>
    public bool IsFertilized { get; set; }

    /// <summary>Clients use fertilizer on the nearest plant that offers this, so the others must not offer it.</summary>
    public override IReadOnlyList<Com_Actions> Actions
    {
        get
        {
            if (RipePortions == 0 && !IsFertilized)
                return Kind.Actions;
            var others = Kind.Actions.Where(static action => action != Com_Actions.Fertilize);
            return RipePortions > 0 ? [.. others, Com_Actions.Harvest] : [.. others];
        }
    }

    public override IReadOnlyList<Com_Actions> ActionsFor(Player player) =>
        !ExistsFor(player) || HasNothingFor(player) ? []
        : Record.By == player.RoleId ? [.. base.ActionsFor(player), Com_Actions.Hammer]
        : base.ActionsFor(player);

    public override bool ExistsFor(Player player) => !Record.GoneFor.Contains(player.RoleId);

    /// <summary>Guests can only steal if something is left for the owner.</summary>
    protected override IReadOnlyList<Com_Actions> GuestActions =>
        Kind.Yield is { } yield && Record.Crop is { Taken: 0 } && RipePortions * yield.Goods[yield.Main] > 1 ? [Com_Actions.Steal]
        : Kind.ForGuests ? Kind.Actions : [];

    /// <summary>How many hammer strokes have hit it. The last one takes it apart.</summary>
    public int Strokes { get; set; }

    public override float Radius => Kind.Room / 100f;

    /// <summary>A forge only shines while it works, but a campfire always burns.</summary>
    public Lamp? Light => !Kind.MakesDishes || Kind.Busy == Kind.Picture || Record.Meal != null ? Kind.Light : null;

    double Portions => Kind.Yield is { } yield && Record.Crop is { } crop ? crop.Grown / yield.Seconds : 0;

    /// <returns>The name by which clients find the figure.</returns>
    public static string FigureOf(StructureRecord record)
    {
        var kind = StructureKind.Of(record.Kind);
        return record.Look != "" ? record.Look : kind.Joins && record.Turn % 90 == 0 ? kind.Figure + "_thin" : kind.Figure;
    }

    /// <summary>Sends its new looks, actions and light.</summary>
    public void SendChange()
    {
        BroadcastToOthers(ServerMessageID.ServerAnimStatePlay, new Server_AnimState_Play { ObjId = Id, Animname = Animation, Isloop = true });
        SendActions();
        BroadcastToOthers(ServerMessageID.ServerPropChange, new Server_Prop_Change
        {
            Prop = new Server_Prop
            {
                ObjId = Id, PropertyInt = { CharacterAppearance.Value(Property.PropResNum, RipePortions), CharacterAppearance.Light(Light) },
            },
        });
    }

    public Bag BagFor(Player player) => shares.GetValueOrDefault(player.RoleId, Bag);

    /// <summary>From now on, the player has their own slots here instead of the shared ones.</summary>
    public void AddShare(Player player)
    {
        if (shares.ContainsKey(player.RoleId))
            return;
        var bag = CreateBag(Record.Shares[player.RoleId] = []);
        shares.Add(player.RoleId, bag);
        Bags.Add(bag);
    }

    /// <summary>Whether the player has emptied a chest that can't be filled again. While it is open, they can still close it.</summary>
    bool HasNothingFor(Player player) =>
        BagFor(player) is { IsTakeOnly: true, Stacks.Count: 0 } bag && !bag.Viewers.Contains(player);

    Bag CreateBag(List<Stack> items) => new(this, bag_type.Inventorybag, Kind.Places, items) { IsTakeOnly = Kind.OnlyGives };

    /// <summary>Structures of players don't block other players. Otherwise, somebody could be shut in, or NPCs be blocked off.</summary>
    protected override bool IsSolidFor(Player player) => Record.By == 0 || Record.By == player.RoleId;

    protected override void Describe(Common_Creature creature)
    {
        (creature.Prefab, creature.Name) = (Record.Kind, "goods." + Record.Kind);
        creature.AssetsAnim.Add(Figure);
        creature.Orientation = Kind.Joins ? BelongsToFence : Kind.Soil > 0 ? LiesOnGround : Kind.IsFlat ? HasFlatImage : 0;
        (creature.Animname, creature.AnimIsloop) = (Animation, true);
        creature.PhysicsRange = Kind.Room;
        creature.CollidesType = Kind.IsGate ? 0 : BlocksBuilding ? (int)Collision_Type.Obstacles : Passable;
        creature.CollidesMask = (int)Collision_Type.Characters;
        creature.Tech = Kind.Tech;
        creature.Prop.PropertyInt.Add(
        [
            CharacterAppearance.Value(Property.PropRotation, Record.Turn),
            CharacterAppearance.Value(Property.PropFaced, Kind.Joins ? FromEightSides : 0),
            .. CharacterAppearance.Light(Light),
            CharacterAppearance.Value(Property.PropResNum, RipePortions),
        ]);
        creature.Prop.PropertyString.Add(SittersProperty);
    }
}

/// <summary>A structure in a room's record. Positions are in hundredths of a unit.</summary>
sealed record StructureRecord(string Kind, int X, int Z)
{
    /// <summary>In degrees.</summary>
    public int Turn { get; init; }

    /// <summary>Whether the gate hangs on its right post.</summary>
    public bool Right { get; init; }

    /// <summary>The figure that the owner has chosen; empty for the usual one.</summary>
    public string Look { get; init; } = "";

    /// <summary>The id by which layouts recognize a structure that can contain items; 0 until a layout needs it.</summary>
    public long Piece { get; set; }

    public List<Stack> Things { get; init; } = [];

    /// <summary>Contents that belong to one player each, by character.</summary>
    public Dictionary<ulong, List<Stack>> Shares { get; init; } = [];

    /// <summary>Includes what is being cooked.</summary>
    [JsonIgnore]
    public IEnumerable<Stack> Contents =>
        Meal is { } meal ? [.. Things, meal.Serve()] : Things;

    /// <summary>Characters for whom it was removed. All others can still use it.</summary>
    public HashSet<ulong> GoneFor { get; init; } = [];

    /// <summary>The contents that belong to somebody, with the owners.</summary>
    [JsonIgnore]
    public IEnumerable<(ulong Role, Stack What)> ItemsToReturn => Contents.Select(item => (Role: OwnerOf(item), What: item))
        .Concat(Shares.SelectMany(static share => share.Value.Select(item => (Role: share.Key, What: item))))
        .Where(static item => item.Role != 0);

    /// <summary>The character who built it and may take it apart; 0 if there is none.</summary>
    public ulong By { get; init; }

    public MealRecord? Meal { get; set; }

    public CropRecord? Crop { get; set; }

    public static StructureRecord At(string kind, Vector2 position) =>
        new(kind, (int)MathF.Round(position.X * 100), (int)MathF.Round(position.Y * 100));

    /// <returns>The owner of an item in it; 0 if there is none.</returns>
    public ulong OwnerOf(Stack item) => item.By == 0 ? By : item.By;

    /// <summary>Removes what guests have left in it.</summary>
    /// <param name="owner">The owner of the room.</param>
    /// <returns>The removed items with their owners.</returns>
    public (ulong Role, Stack What)[] TakeFromGuests(ulong owner)
    {
        var guestItems = ItemsToReturn.Where(item => item.Role != owner).ToArray();
        Things.RemoveAll(IsGuests);
        foreach (var (_, share) in Shares.Where(share => share.Key != owner))
            share.Clear();
        if (Meal is { } meal && IsGuests(meal.Serve()))
            Meal = null;
        return guestItems;

        bool IsGuests(Stack item) => OwnerOf(item) != 0 && OwnerOf(item) != owner;
    }

    public bool IsAt(StructureRecord other) => (Kind, X, Z) == (other.Kind, other.X, other.Z);
}
