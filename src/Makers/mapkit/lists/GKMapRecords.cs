using System.Numerics;
using Game;

namespace GKMap;

/// <summary>How one kind of ground is drawn.</summary>
public sealed class GKMapGroundData : Selectable
{
    public Selectable ground = new();
    public Selectable groundLayer = new();

    /// <summary>47 of them fit together at all edges.</summary>
    public int spriteCount;
    public Selectable material = new();
    public string tilePath = "";
}

/// <summary>One level of a world.</summary>
public sealed class GKMapLevelData : Selectable
{
    public string desc = "";
    public bool hideinfrontend;
    public string location = "";
    public int version;
    public Dictionary<string, string> overrides = [];
    public Selection ordered_story_setpieces = new(GKMapConfigData.StaticLayout);
    public int numrandom_set_pieces;
    public Selection random_set_pieces = new(GKMapConfigData.StaticLayout);
    public int[] background_node_range = [0, 0];
}

/// <summary>What opens a part of a world, what it gives, and which rooms it has.</summary>
public sealed class GKMapTaskData : Selectable
{
    public Selection locks = new(GKMapConfigData.Lock) { needPrefix = true };
    public Selection keys_given = new(GKMapConfigData.Key) { needPrefix = true };

    /// <summary>How often each room is chosen, by its id.</summary>
    public Dictionary<string, float> room_choices = [];
    public Selectable background_room = new();
    public Selectable room_bg = new();

    /// <summary>Red, green, blue and how opaque it is.</summary>
    public Vector4 colour;
}

/// <summary>A kind of room that parts of a world choose from.</summary>
public sealed class GKMapRoomData : Selectable
{
    /// <inheritdoc cref="GKMapTaskData.colour"/>
    public Vector4 colour;

    /// <summary>Its ground.</summary>
    public Selectable value = new();
    public Selection tags = new(GKMapConfigData.RoomTag);
    public Selectable type = new();
    public Selectable internal_type = new();
    public RoomContent content = new();
}

/// <summary>What a room holds, by the names of objects and set pieces.</summary>
public sealed class RoomContent
{
    public Dictionary<string, float> countprefabs = [];
    public Dictionary<string, float> countstaticlayouts = [];

    /// <summary>The share of the room on which the objects below are spread.</summary>
    public float distributepercent;
    public Dictionary<string, float> distributeprefabs = [];
}
