using System.Numerics;

namespace Game;

public sealed partial class LevelData
{
    /// <summary>There are no such files: a map without them has a little land and nothing on it.</summary>
    internal const string NoThings = "map/1000/save/invalid.json";
    const string NoGround = "map/1000/save/invalid.bytes";

    int curDungeonID;
    int mapID;

    /// <summary>For scripts.</summary>
    public string LevelRes { get; set; } = "";

    public LevelTypeE LevelType { get; set; } = LevelTypeE.common;

    public string CurRoomID { get; set; } = "";

    /// <summary>The role that the room belongs to.</summary>
    public int CurMasterID { get; set; }

    public bool IsMyRoom => CurMasterID == GameApp.Instance.GameData.Self.SelfUserId;

    /// <summary>The personal world that a story led to last.</summary>
    public int personalWorldID { get; set; }

    /// <summary>How the main window of the dungeon is laid out.</summary>
    public int mainUIType { get; set; }

    /// <summary>Seconds since 1970 UTC.</summary>
    public long EnterLevelTime { get; set; }

    public int CurDifficulty { get; set; } = 1;

    public int temperature { get; set; }

    /// <summary>For scripts.</summary>
    public Vector3 DirectTargetPos { get; set; }

    public bool NeedCameraClamp { get; set; }

    /// <summary>Setting it tells which kind of dungeon that is; an unknown one changes nothing else.</summary>
    public int CurDungeonID
    {
        get => curDungeonID;
        set
        {
            curDungeonID = value;
            if (DBManager.Getinstance().GetRestranscriptList().Find(value) is not { } dungeon)
                return;
            CurDungeon = Enum.GetValues<DungeonTypeE>().FirstOrDefault(kind => kind.ToString() == dungeon.DungeonType);
            mainUIType = dungeon.MainUIType;
        }
    }

    /// <summary>Setting it chooses the files of the map.</summary>
    public int MapID
    {
        get => mapID;
        set
        {
            mapID = value;
            var files = GameApp.Instance.GameData.StaticPrefabsData.mapFile.GetValueOrDefault(value);
            (mapFilePath, staticPrefabPath) = files is [var ground, var things] ? (ground, things) : (NoGround, NoThings);
        }
    }

    /// <summary>The chapter of the personal world, which the scripts know; 0 without those.</summary>
    public int ChapterID
    {
        get => LuaInstance.luaEnv.Run("""
            local found, model = pcall(require, 'Model.SingleWorldModel2')
            return found and type(model) == 'table' and math.tointeger(model.CurrentSingleID) or 0
            """) is [long chapter] ? (int)chapter : 0;
        set { }
    }
}
