using System.Collections;
using System.Numerics;
using Engine;
using Engine.Assets;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>
/// Shows the preview of a building on the grid: green if it can be built there, red if not, with a pattern of small slots
/// around it. Scripts move the preview, and send the request to build when the player confirms.
/// </summary>
[ForScripts]
public sealed partial class MapBuild
{
    internal const string Circle = "Effect/1001/Prefabs/1048.prefab";
    const string Frame = "Effect/1001/Prefabs/rect_buildingarea.prefab";
    const string GridSwitch = "ShowBuildSlotSwitch";

    /// <summary>This rug lies below all other rugs.</summary>
    const string LowRug = "noclidrug";
    const float LowRugHeight = -0.6f;

    /// <summary>The diameter of the circle at scale 1.</summary>
    const float CircleWidth = 10;

    /// <summary>The number of slots per side.</summary>
    const int Slots = 17;
    const float Step = 0.5f;
    const float PanelRadius = (Slots - 1) * Step / 2;
    const float SlotSize = 0.2f;

    /// <summary>Grid lines per world unit.</summary>
    const float LineScale = 0.5f;

    /// <summary>Slightly above the ground. Otherwise, the ground would hide the slots.</summary>
    const float Height = 0.11f;

    static readonly Color centerColor = Color.White;
    static readonly Color invalidColor = new(0.8f, 0, 0, 1);
    static readonly Color validColor = new(0, 0.8f, 0, 1);

    // The building's own colours are multiplied by these. The colours above would leave it nearly black.
    static readonly Color invalidFigureTint = new(1, 0.5f, 0.45f, 1);
    static readonly Color validFigureTint = new(0.7f, 1, 0.65f, 1);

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

    /// <summary>Whether the player has switched on the slots. They are never shown inside houses.</summary>
    public bool ShowBuildSlot => Preferences.GetInt(GridSwitch) == 1 && Map is not InteriorWorldMap;

    /// <summary>Whether the player has the materials. Scripts set it; if it is false, the preview is red.</summary>
    public bool Affordable { get; set; } = true;

    Color StateColor => valid && Affordable ? validColor : invalidColor;

    static IWorldMap? Map => GameApp.Instance.LevelManager?.WorldMap;

    static int CameraYaw => (int)(GameApp.Instance.LevelManager?.CameraTargetRotation ?? 0) % 360;

    /// <summary>A coroutine that creates the slots and outlines.</summary>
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
                slot.Transform.LocalPosition = new Vector3(i * Step - PanelRadius, Height, j * Step - PanelRadius);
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
        detectionArea = RM.GetInstance().LoadResource<ObjectTemplate>(Circle)?.Instantiate(mapBuildRoot.Transform);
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

    /// <summary>Shows the preview of a building. The building stays the same until the preview is hidden.</summary>
    /// <param name="name">The prefab.</param>
    /// <param name="space">The free space that it needs on each side.</param>
    /// <param name="control">The unit, if an existing building is being moved.</param>
    public BuildInfo ShowBuildArea(
        Vector3 worldPos, string name, float space, bool isWall, string animationName, UnitBase? control)
    {
        PlacePreview(worldPos, name, space, isWall, animationName, control);
        if (detectionArea != null)
        {
            detectionArea.Active = true;
            detectionArea.Transform.LocalScale = new Vector3(space * 2 / CircleWidth);
        }
        buildPanel!.Active = space > Step && ShowBuildSlot;
        return MakeInfo(UpdateBuildArea());
    }

    /// <summary>Shows the preview of a plant, without slots.</summary>
    public BuildInfo ShowPlantingArea(Vector3 worldPos, string name, float space, string animationName, UnitBase? control)
    {
        PlacePreview(worldPos, name, space, isWall: false, animationName, control);
        return MakeInfo(UpdateBuildArea());
    }

    public BuildInfo HideBuildArea()
    {
        RestoreTile();
        building?.Destroy();
        building = null;
        currentBuildName = "";
        rotateAutomatically = true;
        ShowGridLines(on: false);
        detectionArea?.Active = false;
        buildPanel?.Active = false;
        return new BuildInfo(buildPoint, canBuild: true, Vector3.Zero, buildRotation, buildObject: null, previewObject: null);
    }

    /// <summary>Snaps the preview to the grid, and updates its colour.</summary>
    public bool UpdateBuildArea()
    {
        if (building == null || Map is not { } map)
            return false;
        buildPoint = map.GetNearestRectPosition(buildPoint);
        float height = currentBuildName == LowRug ? LowRugHeight : 0;
        buildPoint = new Vector3(MathF.Round(buildPoint.X * 2) / 2, height, MathF.Round(buildPoint.Z * 2) / 2);
        UpdateRotation();
        valid = ShowSlots();
        building.MoveTo(buildPoint, buildRotation);
        building.TintColor = valid && Affordable ? validFigureTint : invalidFigureTint;
        if (detectionArea?.GetInChildren<SpriteRenderer>() is { } ring)
            ring.Color = StateColor;
        return valid;
    }

    /// <summary>Whether the building fits at each grid position around a point, from -9 to 8 steps on both axes.</summary>
    public bool[,] CheckBuildingArea(Vector3 worldPos)
    {
        const int around = 9;
        bool[,] free = new bool[2 * around, 2 * around];
        for (int i = -around; i < around; i++)
        {
            for (int j = -around; j < around; j++)
            {
                var position = new Vector3(worldPos.X + i * Step, 0, worldPos.Z + j * Step);
                free[i + around, j + around] = CanPositionBuild(position, minSpace, building?.Unit);
            }
        }
        return free;
    }

    public void CanSeeBuildPanel(bool visible) => buildPanel?.Active = visible;

    /// <summary>Whether it can be built at the current position.</summary>
    public bool CanBuildingBuild() => valid;

    public bool CanPositionBuild(Vector3 worldPos, float space, IMapUnit? self) =>
        Map?.CanPositionBuild(worldPos, space, self) == true;

    /// <summary>The position for the next building of a row: right, below, left or above on the screen.</summary>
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

    /// <summary>One world unit away from the camera, and one to the right on the screen.</summary>
    static (Vector3 Forward, Vector3 Right) Steps()
    {
        int yaw = CameraYaw % 45 == 0 ? CameraYaw : 0;
        return (Direction(yaw), Direction(yaw + 90));

        // Diagonal steps have the length 1 on both axes.
        static Vector3 Direction(int angle)
        {
            var (sine, cosine) = MathF.SinCos(float.DegreesToRadians(angle));
            return new Vector3(MathF.Round(sine), 0, MathF.Round(cosine));
        }
    }

    BuildInfo MakeInfo(bool canBuild) =>
        new(buildPoint, canBuild, GetNextBuildPosition(buildPoint), buildRotation, building?.gameObject, building);

    /// <summary>Creates the preview, and shows the grid lines except at home.</summary>
    void PlacePreview(Vector3 worldPos, string name, float space, bool isWall, string animationName, UnitBase? control)
    {
        GeneratePreviewPrefab(name, animationName, isWall, space, control);
        buildPoint = worldPos;
        ShowGridLines(GameApp.Instance.LevelManager?.LevelType != LevelTypeE.home);
    }

    void GeneratePreviewPrefab(string name, string animationName, bool isWall, float space, UnitBase? control)
    {
        if (building != null || control != null && control.Skin?.SkinObj == null)
            return;
        building = new GeneralGameObject(control?.Skin!.SkinObj ?? GeneralGameObject.LoadFigure(name), control, name);
        building.SetJAnim(animationName);
        (currentBuildName, minSpace) = (name, space);
        this.isWall = isWall || name.Contains("fence") || name.Contains("wall");
    }

    /// <summary>Updates the slots that the building needs. Only the one in the centre decides whether the building fits.</summary>
    bool ShowSlots()
    {
        buildPanel!.Transform.Position = buildPoint;
        if (detectionArea != null)
            detectionArea.Transform.Position = buildPoint;
        bool isCenterFree = false;
        for (int i = 0; i < Slots; i++)
        {
            for (int j = 0; j < Slots; j++)
            {
                var offset = new Vector3(i * Step - PanelRadius, 0, j * Step - PanelRadius);
                var slot = buildSlot[i, j];
                bool middle = offset == Vector3.Zero;
                bool shown = middle || buildPanel.Active && offset.Length() <= minSpace;
                slot.Object.Active = shown;
                if (!shown)
                    continue;
                bool free = CanPositionBuild(buildPoint + offset, minSpace, building!.Unit);
                slot.Color = middle ? centerColor : free ? validColor : invalidColor;
                if (middle)
                    isCenterFree = free;
            }
        }
        return isCenterFree;
    }
}
