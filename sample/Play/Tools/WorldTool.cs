using System.Numerics;
using Engine.Display;
using Engine.Kit;
using Engine.Scenes;
using Engine.Ui;
using Game;
using GKMap;

namespace Play.Tools;

/// <summary>
/// Shows maps or generates a maze, and paints them: a click changes the ground of a tile. Saved maps can be played in the game.
/// </summary>
public sealed class WorldTool : MakerScene
{
    public const string OwnMap = "Maps/Own.bytes";

    const string GameMaps = "map/1000/save/";

    /// <summary>Shows more of the map than the usual view of rooms.</summary>
    const float ViewSize = 20;

    readonly Walker walker = new();
    Selectable[] grounds = [];
    BigWorldMap map = null!;
    Button groundButton = null!;
    int chosenIndex;

    /// <summary>Whether the ground was changed since it was loaded or generated.</summary>
    bool painted;

    /// <summary>The last painted position while the mouse button is held. Null otherwise.</summary>
    Vector3? brush;

    /// <summary>Null if the list of grounds can't be read.</summary>
    Selectable? Chosen => grounds.ElementAtOrDefault(chosenIndex);

    protected override void Begin()
    {
        grounds = GKMapConfigData.configs[GKMapConfigData.Ground].Array;
        map = BigWorldMap.CreateBigWorld(GKMapManager.Instance.MapObj, GKMapManager.Instance.Settings.DefaultBigWorldConfig.Clone());
        GKMapManager.Instance.CurMap = map;
        map.Generate();
        AddConfirmedButton("Maze", () =>
        {
            map.Generate();
            Show(objectsFile: "");
        });
        AddConfirmedButton("Islet", () => Load(GameMaps + "islet.bytes", GameMaps + "islet.json"));
        AddConfirmedButton("Valley", () => Load(GameMaps + "valley.bytes", objectsFile: ""));
        groundButton = AddButton("", () => chosenIndex = (chosenIndex + 1) % Math.Max(grounds.Length, 1));
        AddButton("Save", () =>
        {
            if (!SaveTo(UsualFolder))
                return;
            painted = false;
            StatusLine = $"Saved in {FileHelper.RootPath}; choose \"Walk\" in the tool menu to explore it";
        });
        AddConfirmedButton("Load", () => Load(OwnMap, objectsFile: ""));
        StatusLine = "A click gives a tile the ground that the button names";
    }

    protected override bool IsUnsaved => painted;

    protected override void Draw()
    {
        groundButton.Caption = Chosen?.id ?? "";
        if (map.Player is not { Alive: true } player)
            return;
        Camera.Main!.OrthographicSize = ViewSize;
        walker.Update(player, position => WorldMapManager.GroundWalkable(map.GetGround(position)));
        if (Chosen is not { } chosen || !IsPressed || Stage.Instance.PointerOnUI)
        {
            brush = null;
            return;
        }

        // In a slow frame, the pointer may cross several tiles.
        var end = UnderPointer;
        var start = brush ?? end;
        int steps = 1 + (int)(2 * Vector3.Distance(start, end) / WorldMapGenerator.mapScale);
        for (int i = 1; i <= steps; i++)
            Paint(Vector3.Lerp(start, end, (float)i / steps), (GROUND)chosen.index);
        brush = end;
    }

    /// <summary>Whether the left mouse button is held, or was pressed and released within this frame.</summary>
    static bool IsPressed
    {
        get
        {
            bool pressed = Pointer.IsHeld(button: 1);
            foreach (var input in Screen.Events)
                pressed |= input is { Kind: InputKind.PointerDown, Code: 1 };
            return pressed;
        }
    }

    void Paint(Vector3 position, GROUND ground)
    {
        bool changes = map.GetGround(position) != ground;
        map.DrawSingleTile(position, ground);
        painted |= changes && map.GetGround(position) == ground;
    }

    static Vector3 UnderPointer =>
        WorldMapManager.ScreenToWorldPos(Pointer.Position with { Y = Screen.Height - Pointer.Position.Y });

    /// <param name="objectsFile">Empty for a map without objects.</param>
    bool Load(string file, string objectsFile)
    {
        map.binaryMap = file;
        if (!map.LoadFromFile())
        {
            StatusLine = $"There is nothing that can be read in {file}";
            return false;
        }
        Show(objectsFile);
        return true;
    }

    void Show(string objectsFile)
    {
        painted = false;
        map.jsonMap = objectsFile;
        map.RuntimeStart();
    }

    protected override bool SaveTo(string folder)
    {
        map.binaryMap = folder + OwnMap;
        return map.SaveToFile();
    }

    protected override bool LoadFrom(string folder)
    {
        painted = Load(folder + OwnMap, objectsFile: ""); // the restored changes aren't saved yet
        return painted;
    }
}
