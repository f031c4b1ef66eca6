using System.Numerics;

namespace GKMap;

/// <summary>The appearance of a type of ground.</summary>
public sealed class GKMapGroundData : Selectable
{
    [SelectableProp("地面名")] public Selectable ground = new();
    [SelectableProp("地面层级")] public GROUND_LAYER groundLayer = new();

    /// <summary>With 47 images, the ground has edges that fit together. With fewer, it has none.</summary>
    [SelectableProp("贴图数量")] public int spriteCount;
    [SelectableProp("材质")] public GROUND_MATERIAL material = new();
    [SelectableProp("Tile路径")] public string tilePath = "";
}

/// <summary>A level of a world.</summary>
public sealed class GKMapLevelData : Selectable
{
    [SelectableProp("描述")] public string desc = "";
    [SelectableProp("隐藏")] public bool hideinfrontend;
    [SelectableProp("位置")] public string location = "";
    [SelectableProp("版本")] public int version;
    [SelectableProp("物体复写")] public Dictionary<string, string> overrides = [];
    [SelectableProp("故事碎片排序")] public Selection ordered_story_setpieces = new(GKMapConfigData.StaticLayout);
    [SelectableProp("随机碎片数")] public int numrandom_set_pieces;
    [SelectableProp("随机碎片")] public Selection random_set_pieces = new(GKMapConfigData.StaticLayout);
    [SelectableProp("背景节点范围")] public int[] background_node_range = [0, 0];
}

/// <summary>An area of a world, with the keys that open it, the keys found there, and its rooms.</summary>
public sealed class GKMapTaskData : Selectable
{
    [SelectableProp("锁")] public Selection locks = new(GKMapConfigData.Lock) { needPrefix = true };
    [SelectableProp("钥匙")] public Selection keys_given = new(GKMapConfigData.Key) { needPrefix = true };

    /// <summary>The weights of the rooms by id.</summary>
    [SelectableProp("房间概率")] public Dictionary<string, float> room_choices = [];
    [SelectableProp("背景房间")] public GKMapRoomData background_room = new();
    [SelectableProp("房间背景地面")] public Selectable room_bg = new();

    /// <summary>Red, green, blue and alpha.</summary>
    [SelectableProp("颜色")] public Vector4 colour;
}

/// <summary>A type of room from which areas can choose.</summary>
public sealed class GKMapRoomData : Selectable
{
    /// <inheritdoc cref="GKMapTaskData.colour"/>
    [SelectableProp("颜色")] public Vector4 colour;

    /// <summary>The room's ground.</summary>
    [SelectableProp("地面")] public Selectable value = new();
    [SelectableProp("标签")] public Selection tags = new(GKMapConfigData.RoomTag);
    [SelectableProp("节点类型")] public NODE_TYPE type = new();
    [SelectableProp("节点内部连接类型")] public NODE_INTERNAL_CONNECTION_TYPE internal_type = new();
    [SelectableProp("房间内容")] public RoomContent content = new();
}

/// <summary>The contents of a room, by the names of objects and layouts.</summary>
public sealed class RoomContent
{
    public Dictionary<string, float> countprefabs = [];
    public Dictionary<string, float> countstaticlayouts = [];

    /// <summary>The fraction of the room on which the objects below are distributed.</summary>
    public float distributepercent;
    public Dictionary<string, float> distributeprefabs = [];
}
