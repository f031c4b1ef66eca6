using System.Numerics;
using System.Text.Json.Serialization;
using Tovrin;
using Property = Tovrin.ValueType;

namespace Servers;

/// <summary>Something that somebody has set up. It may have places for things.</summary>
sealed class Structure : StaticEntity
{
    /// <summary>One walks over it, and clients build on it.</summary>
    public const int Passable = (int)Collision_Type.Flyers;

    // As clients number how things are turned and from where they are drawn.
    const int LiesFlat = 1;
    const int StandsInLine = 3;
    const int IsDrawnLying = 6;
    const int FromEightSides = 3;

    readonly Com_Actions[] guestActions;
    readonly Dictionary<ulong, Bag> shares;

    public Structure(StructureRecord record) : base(new Vector2(record.X, record.Z) / 100)
    {
        Record = record;
        Bag = CreateBag(record.Things);
        shares = record.Shares.ToDictionary(share => share.Key, share => CreateBag(share.Value));
        Bags = [Bag, .. shares.Values];
        Sitters = new uint[Kind.Seats];
        Edge = Array.ConvertAll(Kind.Edge, part => new PlotEdge(this, part));
        guestActions = [.. Kind.Actions.Where(action => action is Com_Actions.Switchworld or Com_Actions.Sitdown)];
    }

    public StructureRecord Record { get; }

    public bool IsEmpty => Record is { Things.Count: 0, Meal: null } && RipePortions == 0;

    public StructureKind Kind => StructureKind.Of(Record.Kind);

    /// <summary>What is in it for all.</summary>
    public Bag Bag { get; }

    /// <summary>Also those with what is there for one player alone.</summary>
    public Bag[] Bags { get; }

    public PlotEdge[] Edge { get; }

    public override bool BlocksBuilding => Kind.Soil == 0;

    /// <summary>So many portions of what it brings forth can be harvested.</summary>
    public int RipePortions => (int)Portions;

    /// <summary>What the client's figure plays now.</summary>
    public string Animation => Record.Meal != null ? Kind.Busy
        : Kind.IsGate ? (Record.Right ? Kind.Right : Kind.Picture) + (IsOpen ? "_open" : "")
        : Kind.Yield is { Stages: { Length: > 0 } stages } ? stages[(int)(Math.Min(Portions, 1) * (stages.Length - 1))]
        : Kind.Picture;

    /// <summary>A gate through which somebody goes.</summary>
    public bool IsOpen { get; set; }

    /// <summary>By seat: the number of the one who sits there, or 0.</summary>
    public uint[] Sitters { get; }

    public Property_Info_String SittersProperty => new() { Type = Property.PropSitPlayers, Value = string.Join(';', Sitters) };

    protected override string Figure => FigureOf(Record);

    public override IReadOnlyList<Com_Actions> Actions => RipePortions > 0 ? [.. Kind.Actions, Com_Actions.Harvest] : Kind.Actions;

    public override IReadOnlyList<Com_Actions> ActionsFor(Player player) =>
        Record.By == player.Role.Card.RoleId ? [.. base.ActionsFor(player), Com_Actions.Hammer] : base.ActionsFor(player);

    /// <summary>Doors and seats are for them too. Whatever they take, something is left for the owner.</summary>
    protected override IReadOnlyList<Com_Actions> GuestActions =>
        Kind.Yield is { } yield && Record.Crop is { Taken: 0 } && RipePortions * yield.Goods[yield.Main] > 1
            ? [.. guestActions, Com_Actions.Steal] : guestActions;

    /// <summary>How often somebody has struck it to take it apart.</summary>
    public int Strokes { get; set; }

    public override float Radius => Kind.Room / 100f;

    /// <summary>A forge shines only while it works: it looks otherwise then.</summary>
    public Lamp? Light => Kind.Busy == "" || Kind.Busy == Kind.Picture || Record.Meal != null ? Kind.Light : null;

    double Portions => Kind.Yield is { } yield && Record.Crop is { } crop ? crop.Grown / yield.Seconds : 0;

    /// <returns>The client's figure for it.</returns>
    public static string FigureOf(StructureRecord record)
    {
        var kind = StructureKind.Of(record.Kind);
        return record.Look != "" ? record.Look : kind.Joins && record.Turn % 90 == 0 ? kind.Figure + "_thin" : kind.Figure;
    }

    /// <summary>It looks otherwise than before, or other things can be done with it.</summary>
    public void SendChange()
    {
        BroadcastToOthers(ServerMessageID.ServerAnimStatePlay, new Server_AnimState_Play { ObjId = Id, Animname = Animation, Isloop = true });
        foreach (var viewer in Viewers)
            viewer.Send(ServerMessageID.ServerActionsChange, new Server_Actions_Change { ObjId = Id, Actions = { ActionsFor(viewer) } });
        BroadcastToOthers(ServerMessageID.ServerPropChange, new Server_Prop_Change
        {
            Prop = new Server_Prop
            {
                ObjId = Id, PropertyInt = { CharacterAppearance.Value(Property.PropResNum, RipePortions), CharacterAppearance.Light(Light) },
            },
        });
    }

    public Bag BagFor(Player player) => shares.GetValueOrDefault(player.Role.Card.RoleId, Bag);

    Bag CreateBag(List<Stack> items) => new(this, bag_type.Inventorybag, Kind.Places, items) { IsTakeOnly = Kind.OnlyGives };

    /// <summary>What players set up stops only those who can take it away again: nobody shuts others in, or people and ways off.</summary>
    protected override bool IsSolidFor(Player player) => Record.By == 0 || Record.By == player.Role.Card.RoleId;

    protected override void Describe(Common_Creature creature)
    {
        (creature.Prefab, creature.Name) = (Record.Kind, "goods." + Record.Kind);
        creature.AssetsAnim.Add(Figure);
        creature.Orientation = Kind.Joins ? StandsInLine : Kind.Soil > 0 ? LiesFlat : Kind.IsFlat ? IsDrawnLying : 0;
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

/// <summary>As the room keeps it. Places are in hundredths of a step.</summary>
sealed record StructureRecord(string Kind, int X, int Z)
{
    /// <summary>Degrees about the vertical axis.</summary>
    public int Turn { get; init; }

    /// <summary>A gate that hangs on its right post.</summary>
    public bool Right { get; init; }

    /// <summary>Its owner has chosen the figure; empty: it looks as all of its kind.</summary>
    public string Look { get; init; } = "";

    /// <summary>By which arrangements of a home know what has places for things; 0: none has needed to yet.</summary>
    public long Piece { get; set; }

    public List<Stack> Things { get; init; } = [];

    /// <summary>By role, what somebody finds in it who has a share of his own.</summary>
    public Dictionary<ulong, List<Stack>> Shares { get; init; } = [];

    /// <summary>All that is in it, also what cooks.</summary>
    [JsonIgnore]
    public IEnumerable<Stack> Contents =>
        Meal is { } meal ? [.. Things, meal.Serve()] : Things;

    /// <summary>The same without what nobody has left there, with the roles whose it is.</summary>
    [JsonIgnore]
    public IEnumerable<(ulong Role, Stack What)> ItemsToReturn => Contents.Select(what => (Role: OwnerOf(what), What: what))
        .Concat(Shares.SelectMany(static share => share.Value.Select(what => (Role: share.Key, What: what))))
        .Where(static one => one.Role != 0);

    /// <summary>The role that has set it up, and may take it apart; 0: it was there before.</summary>
    public ulong By { get; init; }

    /// <summary>None when nothing cooks.</summary>
    public MealRecord? Meal { get; set; }

    /// <summary>None where nothing grows.</summary>
    public CropRecord? Crop { get; set; }

    public static StructureRecord At(string kind, Vector2 place) =>
        new(kind, (int)MathF.Round(place.X * 100), (int)MathF.Round(place.Y * 100));

    /// <returns>The role that gets something of what is in it when nobody comes back there; 0: none does.</returns>
    public ulong OwnerOf(Stack what) => what.By == 0 ? By : what.By;

    /// <returns>What others than the owner of the room have left in it, and now is there no more.</returns>
    public (ulong Role, Stack What)[] TakeFromGuests(ulong owner)
    {
        var left = ItemsToReturn.Where(one => one.Role != owner).ToArray();
        Things.RemoveAll(IsGuests);
        foreach (var (_, share) in Shares.Where(share => share.Key != owner))
            share.Clear();
        if (Meal is { } meal && IsGuests(meal.Serve()))
            Meal = null;
        return left;

        bool IsGuests(Stack what) => OwnerOf(what) != 0 && OwnerOf(what) != owner;
    }

    public bool IsAt(StructureRecord other) => (Kind, X, Z) == (other.Kind, other.X, other.Z);
}
