using System.Numerics;

namespace Game;

public sealed partial class LevelData
{
    // Levels without files use these names. The files don't exist, so the level gets a small empty map.
    internal const string NoObjectsFile = "map/1000/save/invalid.json";
    const string NoGroundFile = "map/1000/save/invalid.bytes";

    int curDungeonID;
    int mapID;

    /// <summary>Only used by scripts.</summary>
    public string LevelRes { get; set; } = "";

    public LevelTypeE LevelType { get; set; } = LevelTypeE.common;

    public string CurRoomID { get; set; } = "";

    /// <summary>The role id of the room's owner.</summary>
    public int CurMasterID { get; set; }

    public bool IsMyRoom => CurMasterID == GameApp.Instance.GameData.Self.SelfUserId;

    /// <summary>The personal world that the last story led to.</summary>
    public int personalWorldID { get; set; }

    /// <summary>The layout of the main window in the dungeon.</summary>
    public int mainUIType { get; set; }

    /// <summary>When the player entered the level, in seconds since 1970 UTC.</summary>
    public long EnterLevelTime { get; set; }

    public int CurDifficulty { get; set; } = 1;

    public int temperature { get; set; }

    /// <summary>The position that scripts let the camera show at home. Zero if there is none.</summary>
    public Vector3 DirectTargetPos { get; set; }

    public bool NeedCameraClamp { get; set; }

    /// <summary>Also updates the properties of the dungeon, unless the id is unknown.</summary>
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

    /// <summary>Also updates the files of the map.</summary>
    public int MapID
    {
        get => mapID;
        set
        {
            mapID = value;
            var files = GameApp.Instance.GameData.StaticPrefabsData.mapFile.GetValueOrDefault(value);
            (mapFilePath, staticPrefabPath) = files is [var ground, var objects] ? (ground, objects) : (NoGroundFile, NoObjectsFile);
        }
    }

    /// <summary>The chapter of the personal world. Scripts determine it, so setting it here has no effect. 0 without scripts.</summary>
    public int ChapterID
    {
        get => LuaInstance.luaEnv.Run("""
            local found, model = pcall(require, 'Model.SingleWorldModel2')
            return found and type(model) == 'table' and math.tointeger(model.CurrentSingleID) or 0
            """) is [long chapter] ? (int)chapter : 0;
        set { }
    }
}
