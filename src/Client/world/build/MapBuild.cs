using System.Collections;
using System.Numerics;
using Engine;
using Engine.Assets;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>
/// Shows where something would stand that the player has in hand: it hangs at the nearest place of the grid, green or red,
/// with small marks around it. It sends nothing; scripts move it, and ask the server when the player lets go.
/// </summary>
[ForScripts]
public sealed partial class MapBuild
{
    internal const string Circle = "Effect/1001/Prefabs/1048.prefab";
    const string Frame = "Effect/1001/Prefabs/rect_buildingarea.prefab";
    const string GridSwitch = "ShowBuildSlotSwitch";

    /// <summary>This rug lies below the feet of all others.</summary>
    const string LowRug = "noclidrug";
    const float LowRugHeight = -0.6f;

    /// <summary>So far across is the circle at its own size.</summary>
    const float CircleWidth = 10;

    /// <summary>Marks along each side, a step apart.</summary>
    const int Slots = 17;
    const float Step = 0.5f;
    const float Reach = (Slots - 1) * Step / 2;
    const float SlotSize = 0.2f;

    /// <summary>Lines on the ground in a unit of the world.</summary>
    const float LineScale = 0.5f;

    /// <summary>Above the ground, so that the marks are seen.</summary>
    const float Height = 0.11f;

    static readonly Color usualTint = Color.White;
    static readonly Color refusingTint = new(0.8f, 0, 0, 1);
    static readonly Color welcomingTint = new(0, 0.8f, 0, 1);

    readonly SpriteRenderer[,] buildSlot = new SpriteRenderer[Slots, Slots];
    SceneObject? mapBuildRoot;
    SceneObject? buildPanel;
    SceneObject? detectionArea;
    Vector3 buildPoint;
    bool isWall;
    float minSpace;
    int buildRotation = -1;
    bool valid;
    string currentBuildName = "";
    GeneralGameObject? building;

    /// <summary>Whether the player wants to see the marks. Inside a house there are none.</summary>
    public bool ShowBuildSlot => Preferences.GetInt(GridSwitch) == 1 && Map is not InteriorWorldMap;

    /// <summary>Whether the player has what it takes, as scripts know: without it all is red.</summary>
    public bool Affordable { get; set; } = true;

    Color Verdict => valid && Affordable ? welcomingTint : refusingTint;

    static IWorldMap? Map => GameApp.Instance.LevelManager?.WorldMap;

    static int CameraYaw => (int)(GameApp.Instance.LevelManager?.CameraTargetRotation ?? 0) % 360;

    /// <summary>A stepwise task: makes what it shows.</summary>
    public IEnumerator Initial()
    {
        mapBuildRoot = new SceneObject("MapBuildRoot") { Persistent = true };
        Screen.Gpu.Globals.Set("MapLineScale", LineScale);
        buildPanel = new SceneObject("BuildPanel", mapBuildRoot.Transform);
        byte[] white = new byte[4 * 4 * 4];
        white.AsSpan().Fill(255);
        var texture = Screen.Gpu.CreateTexture(4, 4, TextureKind.Color, TextureWrap.Clamp, smooth: false, white);
        var sprite = new Sprite(texture, new Box(0, 0, 4, 4));
        for (int i = 0; i < Slots; i++)
        {
            for (int j = 0; j < Slots; j++)
            {
                var slot = new SceneObject($"slot{i}|{j}", buildPanel.Transform);
                slot.Transform.LocalPosition = new Vector3(i * Step - Reach, Height, j * Step - Reach);
                slot.Transform.LocalEulerAngles = new Vector3(90, 0, 0);
                var mark = slot.Add<SpriteRenderer>();
                (mark.Sprite, mark.Size) = (sprite, new Vector2(SlotSize));
                mark.SortingOrder = WorldMapPainter.SORTING_ORDER_BUILD_SLOT;
                buildSlot[i, j] = mark;
                if (UtilFunc.CanBYieldReturnNull)
                    yield return null;
            }
        }
        buildPanel.Active = false;
        detectionArea = RM.GetInstance().LoadResource<ObjectTemplate>(Circle, 1)?.Instantiate(mapBuildRoot.Transform);
        detectionArea?.Active = false;
        InitTaskArea();
    }

    public void Destroy()
    {
        building?.Destroy();
        building = null;
        buildSlot[0, 0]?.Sprite?.Texture.Dispose();
        mapBuildRoot?.DestroyNow();
        mapBuildRoot = null;
    }

    /// <summary>Brings a building to a place. Until it is hidden it stays the same one.</summary>
    /// <param name="name">Its prefab, and the figure that shows it.</param>
    /// <param name="space">How much room it needs to all sides.</param>
    /// <param name="control">The unit, when one that stands is moved.</param>
    public BuildInfo ShowBuildArea(
        Vector3 worldPos, string name, float space, bool isWall, string animationName, UnitBase? control)
    {
        Bring(worldPos, name, space, isWall, animationName, control);
        if (detectionArea != null)
        {
            detectionArea.Active = true;
            detectionArea.Transform.LocalScale = new Vector3(space * 2 / CircleWidth);
        }
        buildPanel!.Active = space > Step && ShowBuildSlot;
        return Describe(UpdateBuildArea());
    }

    /// <summary>Brings a plant to a place, without marks.</summary>
    public BuildInfo ShowPlantingArea(Vector3 worldPos, string name, float space, string animationName, UnitBase? control)
    {
        Bring(worldPos, name, space, isWall: false, animationName, control);
        return Describe(UpdateBuildArea());
    }

    public BuildInfo HideBuildArea()
    {
        GiveTileBack();
        building?.Destroy();
        building = null;
        currentBuildName = "";
        rotateAutomatically = true;
        ShowGridLines(false);
        detectionArea?.Active = false;
        buildPanel?.Active = false;
        return new BuildInfo(buildPoint, canBuild: true, Vector3.Zero, buildRotation, null, null);
    }

    /// <summary>Finds the place on the grid, and shows whether it will do.</summary>
    public bool UpdateBuildArea()
    {
        if (building == null || Map is not { } map)
            return false;
        buildPoint = map.GetNearestRectPosition(buildPoint);
        float height = currentBuildName == LowRug ? LowRugHeight : 0;
        buildPoint = new Vector3(MathF.Round(buildPoint.X * 2) / 2, height, MathF.Round(buildPoint.Z * 2) / 2);
        Orient();
        valid = ShowSlots();
        building.MoveTo(buildPoint, buildRotation);
        building.TintColor = Verdict;
        if (detectionArea?.GetInChildren<SpriteRenderer>() is { } ring)
            ring.Color = Verdict;
        return valid;
    }

    /// <summary>Where around a place it could stand: from nine half steps before it to eight behind it.</summary>
    public bool[,] CheckBuildingArea(Vector3 worldPos)
    {
        const int around = 9;
        bool[,] free = new bool[2 * around, 2 * around];
        for (int i = -around; i < around; i++)
        {
            for (int j = -around; j < around; j++)
            {
                var place = new Vector3(worldPos.X + i * Step, 0, worldPos.Z + j * Step);
                free[i + around, j + around] = CanPositionBuild(place, minSpace, building?.Unit);
            }
        }
        return free;
    }

    public void CanSeeBuildPanel(bool visible) => buildPanel?.Active = visible;

    /// <summary>Whether it may stand where it was shown last.</summary>
    public bool CanBuildingBuild() => valid;

    public bool CanPositionBuild(Vector3 worldPos, float space, IMapUnit? self) =>
        Map?.CanPositionBuild(worldPos, space, self) == true;

    /// <summary>Where the next one of a row would stand: as the player sees it to the right, nearer, to the left or farther.</summary>
    public Vector3 GetNextBuildPosition(Vector3 point)
    {
        var (forward, right) = Steps();
        foreach (var next in (ReadOnlySpan<Vector3>)[point + right, point - forward, point - right, point + forward])
        {
            if (CanPositionBuild(next, minSpace, building?.Unit))
                return next;
        }
        return point + right;
    }

    /// <summary>One unit away from the player and one to the right, as he sees it.</summary>
    static (Vector3 Forward, Vector3 Right) Steps()
    {
        int yaw = CameraYaw % 45 == 0 ? CameraYaw : 0;
        return (Way(yaw), Way(yaw + 90));

        // One step along each axis, also when the way is slanting.
        static Vector3 Way(int angle)
        {
            var (sine, cosine) = MathF.SinCos(float.DegreesToRadians(angle));
            return new Vector3(MathF.Round(sine), 0, MathF.Round(cosine));
        }
    }

    BuildInfo Describe(bool canBuild) =>
        new(buildPoint, canBuild, GetNextBuildPosition(buildPoint), buildRotation, building?.gameObject, building);

    /// <summary>At home the land shows no lines for it.</summary>
    void Bring(Vector3 worldPos, string name, float space, bool isWall, string animationName, UnitBase? control)
    {
        GeneratePreviewPrefab(name, animationName, isWall, space, control);
        buildPoint = worldPos;
        ShowGridLines(GameApp.Instance.LevelManager?.LevelType != LevelTypeE.home);
    }

    void GeneratePreviewPrefab(string name, string animationName, bool isWall, float space, UnitBase? control)
    {
        if (building != null || control is { Skin.SkinObj: null })
            return;
        building = new GeneralGameObject(control?.Skin!.SkinObj ?? GeneralGameObject.LoadFigure(name), control, name);
        building.SetJAnim(animationName);
        (currentBuildName, minSpace) = (name, space);
        this.isWall = isWall || name.Contains("fence") || name.Contains("wall");
    }

    /// <summary>Marks each place around the building that it needs; the one in the middle decides.</summary>
    bool ShowSlots()
    {
        buildPanel!.Transform.Position = buildPoint;
        if (detectionArea != null)
            detectionArea.Transform.Position = buildPoint;
        bool decided = false;
        for (int i = 0; i < Slots; i++)
        {
            for (int j = 0; j < Slots; j++)
            {
                var offset = new Vector3(i * Step - Reach, 0, j * Step - Reach);
                var slot = buildSlot[i, j];
                bool middle = offset == Vector3.Zero;
                bool shown = middle || buildPanel.Active && offset.Length() <= minSpace;
                slot.Object.Active = shown;
                if (!shown)
                    continue;
                bool free = CanPositionBuild(buildPoint + offset, minSpace, building!.Unit);
                slot.Color = middle ? usualTint : free ? welcomingTint : refusingTint;
                if (middle)
                    decided = free;
            }
        }
        return decided;
    }
}
