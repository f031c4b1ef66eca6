/*
 * Edits a random dungeon, whose state has two halves: the rooms in "map" and the placed objects in
 * "Modules". Begin generates the first dungeon and creates the buttons, whose handlers change one
 * of the halves and often leave a message in "status". Draw moves the player within the selected
 * room and shows that message. Saving writes each half to its own file, and loading reads both
 * before it rebuilds the rooms and then the modules. The texts of both halves together also tell
 * whether there are unsaved changes.
 */
using System.Numerics;
using System.Text;
using System.Text.Json;
using Engine;
using Engine.Kit;
using Engine.Scenes;
using Game;
using GKMap;

namespace Play.Tools;

/// <summary>
/// Generates random dungeons to walk through with the arrow keys, and saves one of them. Modules can be placed where the player
/// stands.
/// </summary>
public sealed class DungeonTool : MakerScene
{
    const string MapFile = "Dungeon.json";
    const string ModuleFile = "Modules.json";

    /// <summary>The minimum distance between the player and the edge of a floor.</summary>
    const float Edge = 0.5f;

    /// <summary>
    /// Moves the player in Draw, which gives it a test for the positions that are allowed.
    /// </summary>
    readonly Walker walker = new();
    List<(string Path, string Key, string Description)> styles = [];
    DungeonMap map = null!;
    Button styleButton = null!;
    SceneObject menu = null!;
    ModulePanel modules = null!;
    string status = "";

    /// <summary>The dungeon and its modules when they were last saved, to detect changes.</summary>
    string savedState = "";

    static GKMapModuleManager Modules => GKMapManager.Instance.ModuleManager;

    protected override void Begin()
    {
        // The key is what the dungeon's configuration stores, the path is the caption of the
        // button, and the description goes to the status line.
        styles = DungeonMap.styles.GetMenu(Language);
        map = GKMapManager.Instance.MapObj.Add<DungeonMap>();
        GKMapManager.Instance.CurMap = map;
        map.Generate();
        GKMapManager.Instance.Reported += message => status = message;

        AddConfirmedButton("New", GenerateDungeon);
        // Has no caption until ShowStyle sets it, which needs both this button and the generated
        // map.
        styleButton = AddConfirmedButton("", ChangeStyle);
        AddButton("Tag", ChangeTag);
        AddButton("Trap", LayTrap);
        // The menu is created further below. That works because the handler reads the field when
        // it is clicked, not now.
        AddButton("Place...", () => menu.Active = !menu.Active);
        AddButton("Modules", () =>
        {
            modules.Object.Active = !modules.Object.Active;
            modules.ShowAll();
        });
        AddButton("Save", () =>
        {
            if (!SaveTo(UsualFolder))
                return;
            // Reached only after both files were written. After a failure, the dungeon still
            // counts as unsaved.
            savedState = CurrentState;
            status = $"Saved in {FileHelper.RootPath}";
        });
        AddConfirmedButton("Load", () =>
        {
            if (!LoadFrom(UsualFolder))
                return;
            savedState = CurrentState;
            status = "Loaded";
        });
        ShowStyle();
        menu = MakeMenu();
        modules = new SceneObject("Modules", Board).Add<ModulePanel>();
        modules.Object.Active = false;
        // Comes last, so that the first dungeon doesn't count as a change.
        savedState = CurrentState;
    }

    protected override bool IsUnsaved => CurrentState != savedState;

    /// <summary>
    /// Built anew at each use from the same texts that SaveTo writes, so a change counts as unsaved
    /// if it shows up in the files.
    /// </summary>
    string CurrentState => map.ToString() + Modules;

    protected override void Draw()
    {
        // Without a living player or a selected room, nothing moves and the status line keeps its
        // last text.
        if (map.Player is not { Alive: true } player || map.SelectRoom is not { } room)
            return;
        float limit = room.Width / 2 - Edge;
        // Allows a square around the origin. In a room with a width of 20, the limit is 9.5: X = 9
        // and Z = -9.4 are allowed, X = 9.6 isn't.
        walker.Update(player, position => Math.Max(Math.Abs(position.X), Math.Abs(position.Z)) <= limit);
        string tags = room is RLRoomBase tagged ? string.Concat(tagged.Tags.Select(tag => $", {tag.id}")) : "";
        StatusLine = $"Room {room.rlid} of {map.RoomLst.Count}, {room.roomType}, depth {room.depth}{tags}. {status}";
    }

    /// <summary>Creates a menu with all kinds of modules.</summary>
    SceneObject MakeMenu()
    {
        var list = new SceneObject("Menu", Board);
        list.Add<Area>().Place(new Vector2(1, 0), new Vector2(300, 500), new Vector2(-16, 80));
        list.Add<ScrollList>();
        foreach (var (path, key, description) in GKMapModuleManager.kinds.GetMenu(Language))
        {
            // The handler keeps the key and description of its own button, since each round of the
            // loop has new variables.
            var button = NewButton(list.Transform, path, () =>
            {
                Modules.AddModule(key, PlayerPosition);
                status = description;
            });
            button.Object.Get<Area>()!.SizeDelta = new Vector2(0, RowHeight);
        }
        list.Active = false;
        return list;
    }

    /// <summary>
    /// On the floor, whatever the player's height. Callers need a player on the map.
    /// </summary>
    Vector3 PlayerPosition => map.Player!.Transform.Position with { Y = 0 };

    void GenerateDungeon()
    {
        // The modules belong to the old rooms, so they go before the new ones are generated.
        GK.DestroyAllChildren(Modules.Transform);
        map.Generate();
        map.RuntimeStart();
        ShowStyle();
        // A fresh dungeon counts as saved, so replacing it right away loses nothing that the
        // tester has made.
        savedState = CurrentState;
    }

    /// <summary>
    /// The configured style must be one of the list. For an unknown key, Find returns a tuple
    /// without a path.
    /// </summary>
    void ShowStyle() => styleButton.Caption = styles.Find(option => option.Key == map.dungeonConfig.roomStyle).Path;

    void ChangeStyle()
    {
        // After the last of four styles, 4 % 4 leads back to the first. An unknown key gives -1 +
        // 1, which is also the first.
        int next = styles.FindIndex(option => option.Key == map.dungeonConfig.roomStyle) + 1;
        (_, map.dungeonConfig.roomStyle, status) = styles[next % styles.Count];
        GenerateDungeon();
    }

    /// <summary>Each click sets the next tag of the room. After the last tag, the room has none.</summary>
    void ChangeTag()
    {
        if (map.SelectRoom is not RLRoomBase room)
            return;
        var tags = GKMapConfigData.configs[GKMapConfigData.Tag].Array;
        // A room without a known tag gives -1 + 1 = 0, the first tag. With three tags, a room that
        // has the last one gives 3, which is past the end and clears it.
        int next = Array.FindIndex(tags, tag => room.Tag.Contains(tag.id)) + 1;
        room.Tag = next < tags.Length ? [tags[next].id] : [];
    }

    /// <summary>Places a trap at the player's position. When a player enters it, creatures appear and the player gets a buff.</summary>
    void LayTrap()
    {
        // Created before the trigger, whose handler needs its id. It starts inactive, so that no
        // creatures appear until the trigger activates it.
        var spawn = (GKMapSpawnModuleBase)Modules.AddModule("GKMap.GKMapBasicSpawnModule", PlayerPosition);
        (spawn.isActive, spawn.maxCount) = (false, 3);
        spawn.spawnObjects = [new SpawnObject { objectName = "mossback" }];
        var trigger = (GKMapTriggerModuleBase)Modules.AddModule("GKMap.GKMapBasicTriggerModule", PlayerPosition);
        trigger.aimResourceKey = ["player"];
        var buffs = GKMapConfigData.configs[GKMapConfigData.Buff].Array;
        // Uses the last configured buff, or an empty id if there are none.
        trigger.enterTriggerHandler.Save([
            new GKMapSetSpawnActiveEventHandler { aimModuleId = spawn.id, setActive = true },
            new GKMapSetConfigBuffActiveEventHandler { Buff = { id = buffs.LastOrDefault()?.id ?? "" } },
        ]);
    }

    /// <summary>
    /// Writes the modules only if the rooms were written. The file name is appended as it is, so
    /// the folder has to end with a separator.
    /// </summary>
    protected override bool SaveTo(string folder) => FileHelper.Write(folder + MapFile, Encoding.UTF8.GetBytes(map.ToString()))
        && FileHelper.Write(folder + ModuleFile, Encoding.UTF8.GetBytes(Modules.ToString()));

    protected override bool LoadFrom(string folder)
    {
        // Both files are required, because modules without their rooms would have no meaning.
        if (FileHelper.Read(folder + MapFile) is not { } rooms || FileHelper.Read(folder + ModuleFile) is not { } modules)
        {
            status = "Nothing was saved yet";
            return false;
        }
        try
        {
            SavedObject.Read(Encoding.UTF8.GetString(rooms), map);
            SavedObject.Read(Encoding.UTF8.GetString(modules), Modules);
        }
        catch (JsonException e)
        {
            Log.Error(status = "The saved dungeon can't be loaded", e);
            return false;
        }
        // Compares references, not contents: DeserializeData sets a new list when it succeeds, so
        // the same list means that it gave up.
        var before = map.RoomLst;
        map.DeserializeData();

        // The rooms are only replaced if all saved ones could be read.
        if (map.RoomLst == before)
        {
            status = "The saved dungeon is damaged";
            return false;
        }
        // Runs once the rooms are accepted, so damaged rooms don't lead to new modules. The style
        // is shown again because the loaded configuration may have another one.
        Modules.DeserializeData();
        map.RuntimeStart();
        ShowStyle();
        return true;
    }
}
