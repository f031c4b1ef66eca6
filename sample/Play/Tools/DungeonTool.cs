using System.Numerics;
using System.Text;
using System.Text.Json;
using Engine;
using Engine.Display;
using Engine.Kit;
using Engine.Scenes;
using Engine.Text;
using Game;
using GKMap;
using Play.Scenes;

namespace Play.Tools;

/// <summary>
/// Makes dungeons by chance, to walk through with the arrow keys, and keeps one of them. Where the player stands, a trap can
/// be laid.
/// </summary>
public sealed class DungeonTool : GameScene
{
    const float Pace = 8;

    /// <summary>Rooms have their middle in the world's; this far from it their floor ends.</summary>
    const float Reach = 7.5f;

    static readonly string folder = Path.Combine(Folders.Persistent, "Tools");
    static readonly string mapFile = Path.Combine(folder, "Dungeon.json");
    static readonly string moduleFile = Path.Combine(folder, "Modules.json");

    static readonly (Key Key, Vector3 Way, ActorFaceEnum Face)[] ways =
    [
        (Key.Up, -Vector3.UnitZ, ActorFaceEnum.FACING_UP),
        (Key.Down, Vector3.UnitZ, ActorFaceEnum.FACING_DOWN),
        (Key.Left, Vector3.UnitX, ActorFaceEnum.FACING_LEFT),
        (Key.Right, -Vector3.UnitX, ActorFaceEnum.FACING_RIGHT),
    ];

    DungeonMap map = null!;
    Label place = null!;
    SceneObject? shown;
    JAnimRender figure = null!;
    string moving = "";

    static GKMapModuleManager Modules => GKMapManager.Instance.ModuleManager;

    protected override void Furnish()
    {
        Fonts.Default = "Averia Serif GWF";
        EditorState.IsEditor = true;
        new SceneObject("Main Camera").Add<Camera>().Background = KitColors.Earth;
        map = GKMapManager.Instance.MapObj.Add<DungeonMap>();
        GKMapManager.Instance.CurMap = map;
        map.Generate();

        var screen = new SceneObject("Tools").Add<Area>().Transform;
        AddButton(screen, 0, "New", StartAnew);
        AddButton(screen, 1, "Trap", LayTrap);
        AddButton(screen, 2, "Save", Save);
        AddButton(screen, 3, "Load", Load);
        var line = new SceneObject("Place", screen);
        line.Add<Area>().Place(new Vector2(0.5f, 1), new Vector2(600, 40), new Vector2(0, -20));
        line.Add<Panel>();
        place = line.Add<Label>();
    }

    protected override void Draw()
    {
        if (map.Player is not { Alive: true } player)
            return;
        if (player != shown)
        {
            var body = new SceneObject("figure", player.Transform);
            body.Transform.LocalPosition = new Vector3(0, -GKMapMapBase.PERSON_INIT_OFFSET, 0);
            figure = FigureScene.Animate(body, "player", ActorFaceEnum.FACING_DOWN);
            (shown, moving) = (player, "idle_loop");
        }
        figure.Transform.EulerAngles = Camera.Main!.Transform.EulerAngles;
        Walk(player.Transform);
        var room = map.SelectRoom!;
        place.Text = $"Room {room.rlid} of {map.RoomLst.Count}, {room.roomType}, depth {room.depth}";
    }

    static void AddButton(Transform screen, int index, string caption, Action clicked)
    {
        var made = new SceneObject(caption, screen);
        made.Add<Area>().Place(Vector2.Zero, new Vector2(140, 48), new Vector2(20 + 160 * index, 20));
        var button = made.Add<Button>();
        button.Caption = caption;
        button.Clicked += clicked;
    }

    void Walk(Transform player)
    {
        string animation = "idle_loop";
        foreach (var (key, way, face) in ways)
        {
            if (!Keys.IsHeld(key))
                continue;
            animation = "run_loop";
            var at = player.Position + way * Pace * Clock.FrameTime;
            player.Position = new Vector3(Math.Clamp(at.X, -Reach, Reach), at.Y, Math.Clamp(at.Z, -Reach, Reach));
            if (figure.PlayFace != face)
                figure.UpdateFace((int)face);
        }
        if (animation != moving)
            figure.Play(moving = animation, figure.PlayFace, isLoop: true);
    }

    void StartAnew()
    {
        GK.DestroyAllChildren(Modules.Transform);
        map.Generate();
        map.RuntimeStart();
    }

    /// <summary>Creatures jump out once the player is near, which he is.</summary>
    void LayTrap()
    {
        var place = map.Player!.Transform.Position with { Y = 0 };
        var spawn = (GKMapSpawnModuleBase)Modules.AddModule("GKMap.GKMapBasicSpawnModule", place);
        (spawn.isActive, spawn.maxCount) = (false, 3);
        spawn.spawnObjects = [new SpawnObject { objectName = "mossback" }];
        var trigger = (GKMapTriggerModuleBase)Modules.AddModule("GKMap.GKMapBasicTriggerModule", place);
        trigger.aimResourceKey = ["player"];
        trigger.enterTriggerHandler.Save([new GKMapSetSpawnActiveEventHandler { aimModuleId = spawn.id, setActive = true }]);
    }

    void Save()
    {
        SafeFile.Write(mapFile, Encoding.UTF8.GetBytes(map.ToString()));
        SafeFile.Write(moduleFile, Encoding.UTF8.GetBytes(Modules.ToString()));
    }

    void Load()
    {
        if (!File.Exists(moduleFile))
            return;
        try
        {
            SavedObject.Read(File.ReadAllText(mapFile), map);
            SavedObject.Read(File.ReadAllText(moduleFile), Modules);
        }
        catch (JsonException e)
        {
            Log.Error("The saved dungeon can't be loaded", e);
            return;
        }
        map.DeserializeData();
        Modules.DeserializeData();
        map.RuntimeStart();
    }
}
