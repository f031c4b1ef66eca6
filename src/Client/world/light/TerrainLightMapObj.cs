using System.Numerics;
using Engine;
using Engine.Assets;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>
/// The light map of the ground around the view: the sky's colour with a soft spot for each light. The colours of the world are
/// multiplied by it. Its objects are far away from the world.
/// </summary>
[ForScripts]
public sealed class TerrainLightMapObj : Component
{
    const int Pixels = 512;
    const float FarAway = 10000;
    const float SpotDepth = 25;
    const float SpotScale = 100;
    const float ShadeDepth = 23;

    /// <summary>Slightly larger than the locked areas, so that there are no gaps between them.</summary>
    const float ShadeScale = 1.25f;

    /// <summary>Lights with a smaller range are ignored.</summary>
    const float SmallestRange = 0.5f;

    /// <summary>How quickly a light changes its size and brightness, as a fraction per second.</summary>
    const float ChangeSpeed = 2;

    static readonly int localScale = ShaderValue.Id("_localScale");
    static readonly int colour = ShaderValue.Id("_colour");
    static readonly int radius = ShaderValue.Id("_radius");
    static readonly int falloff = ShaderValue.Id("_falloff");
    static readonly int intensity = ShaderValue.Id("_logf_intensity");
    static readonly int centerPos = ShaderValue.Id("CenterPos");

    static int lastId;

    readonly List<MeshRenderer> lightItemPool = [];
    readonly List<DumyLightItem> dumyLightItemLst = [];
    readonly Dictionary<ILightSource, MeshRenderer> lights = [];
    readonly List<ILightSource> removedSources = [];

    /// <summary>The objects that darken the visible locked areas, followed by unused ones.</summary>
    readonly List<SceneObject> shades = [];

    FlameGlows? glows;
    ObjectTemplate? lightPrefab;
    ObjectTemplate? rectangleMask;
    Camera? camera;
    Texture? lightMap;

    public Color BackColor { get; set; } = Color.Black;

    /// <summary>Half of the side of the lit area, in world units.</summary>
    public float Width { get; set; } = 50;

    /// <summary>Adds a light that belongs to no unit.</summary>
    /// <returns>The id for removing it.</returns>
    public int AddDumyLightItem(string prefabName, Vector3 pos, float radius, Color c)
    {
        dumyLightItemLst.Add(new DumyLightItem(++lastId, pos, radius, c, PopLightItem()));
        return lastId;
    }

    public void DelDumyLightItem(int id)
    {
        int index = dumyLightItemLst.FindIndex(item => item.ID == id);
        if (index < 0)
            return;
        PushLightItem(dumyLightItemLst[index].Spot);
        dumyLightItemLst.RemoveAt(index);
    }

    protected override void OnStart()
    {
        lightPrefab = RM.GetInstance().LoadResource<ObjectTemplate>("Effect/1000/Prefabs/TerrainLightPrefab.prefab");
        rectangleMask =
            RM.GetInstance().LoadResource<ObjectTemplate>("Effect/1000/Prefabs/HomeRectangleLightMaskPrefab.prefab");
        glows = new FlameGlows();
        lightMap = Screen.Gpu.CreateTexture(Pixels, Pixels, TextureKind.Target, TextureWrap.Clamp, smooth: true, []);
        Screen.Gpu.Globals.Set("LightMaskGlobal", lightMap);
        camera = Object.Add<Camera>();
        (camera.CullingMask, camera.Orthographic, camera.OrthographicSize) = (0x0FFFFFFF, true, Width);
        (camera.Near, camera.Far, camera.Target) = (0.3f, 50, lightMap);

        // The light map must be ready before the world is drawn.
        camera.Depth = float.MinValue;
    }

    protected override void OnLateFrame()
    {
        if (Camera.Main == null)
            return;
        float texel = Width * 2 / Pixels;
        var view = WorldMapManager.ScreenToWorldPos(new Vector2(Screen.Width / 2, Screen.Height / 2));

        // Move in whole texels. Otherwise, the spots would flicker while the view moves.
        var center = new Vector3(texel * (int)(view.X / texel), view.Y, texel * (int)(view.Z / texel));
        Screen.Gpu.Globals.Set(centerPos, new Vector4(center, 0));
        UpdateHomeRectangleLightMask(center);
        UpdateLightItemList(center);
        UpdateDumyLightItme(center);
        Transform.Position = new Vector3(center.X + FarAway, 0, center.Z + FarAway);
        Screen.Gpu.Globals.Set("LightMaskSize", Width * 2);

        // Alpha stores the amount of light without the sky.
        camera!.Background = BackColor.WithAlpha(0);
    }

    protected override void OnDestroy()
    {
        // Scenes without a level are fully lit.
        Screen.Gpu.Globals.SetKeyword("_LIGHTMAP_ON", false);
        Screen.Gpu.Globals.Set("LightMaskGlobal", (Texture?)null);
        lightMap?.Dispose();
        glows?.Clear();
    }

    MeshRenderer PopLightItem()
    {
        if (lightItemPool.Count == 0)
            return lightPrefab!.Instantiate(Transform).GetInChildren<MeshRenderer>()!;
        var spot = lightItemPool[0];
        lightItemPool.RemoveAt(0);
        spot.Transform.Parent!.Object.Active = true;
        return spot;
    }

    void PushLightItem(MeshRenderer spot)
    {
        spot.Transform.Parent!.Object.Active = false;
        lightItemPool.Add(spot);
    }

    void UpdateHomeRectangleLightMask(Vector3 center)
    {
        int used = 0;
        if (GameApp.bInitialed && rectangleMask != null)
        {
            foreach (var square in GameApp.Instance.GameData.CurLevelData.ClosedLand)
            {
                var offset = square.Position + square.Size / 2 - new Vector2(center.X, center.Z);
                float reach = Width + square.Width * ShadeScale / 2;
                if (Math.Max(Math.Abs(offset.X), Math.Abs(offset.Y)) > reach)
                    continue;
                if (used == shades.Count)
                    shades.Add(rectangleMask.Instantiate(Transform));
                var shade = shades[used++];
                shade.Transform.LocalPosition = new Vector3(offset, ShadeDepth);
                shade.Transform.LocalScale = new Vector3(square.Width * ShadeScale);
                shade.Active = true;
            }
        }
        for (int i = used; i < shades.Count; i++)
            shades[i].Active = false;
    }

    void UpdateLightItemList(Vector3 center)
    {
        var sources = GameApp.bInitialed ? GameApp.Instance.UnitManager.LightSources : [];
        foreach (var source in lights.Keys)
        {
            if (!GivesLight(source))
                removedSources.Add(source);
        }
        foreach (var source in removedSources)
        {
            PushLightItem(lights[source]);
            lights.Remove(source);
            glows!.Forget(source);
        }
        removedSources.Clear();
        for (int i = 0; i < sources.Count; i++)
        {
            var source = sources[i];
            if (!GivesLight(source))
                continue;
            bool exists = lights.TryGetValue(source, out var spot);
            if (!exists)
                lights[source] = spot = PopLightItem();
            UpdateLightItem(center, source, spot!, exists);
            glows!.Follow(source);
        }
    }

    static bool GivesLight(ILightSource source) => !source.IsDestroyed && source.LightRange > SmallestRange;

    /// <param name="exists">Whether the light existed before. If so, it changes smoothly.</param>
    static void UpdateLightItem(Vector3 center, ILightSource source, MeshRenderer spot, bool exists)
    {
        var light = source.Light;
        var values = spot.Values();
        Place(spot, source.Position - center);
        values.Set(colour, light.Color);
        float fraction = exists ? Math.Min(1, ChangeSpeed * Clock.FrameTime) : 1;
        Approach(values, radius, light.Radius, fraction);
        Approach(values, falloff, light.Falloff, fraction);

        // The logarithm needs a positive value.
        Approach(values, intensity, MathF.Log(MathF.Max(light.Intensity, 0.001f)), fraction);
    }

    static void Approach(ShaderValues values, int number, float target, float fraction)
    {
        values.TryGet(number, out var now, out _);
        values.Set(number, float.Lerp(now.X, target, fraction));
    }

    void UpdateDumyLightItme(Vector3 center)
    {
        foreach (var item in dumyLightItemLst)
        {
            Place(item.Spot, item.Pos - center);
            item.Spot.Values().Set(colour, item.Color);
            item.Spot.Values().Set(radius, item.Radius);
        }
    }

    /// <summary>The world's z axis points up in the texture.</summary>
    static void Place(MeshRenderer spot, Vector3 offset)
    {
        var item = spot.Transform.Parent!;
        item.LocalPosition = new Vector3(offset.X, offset.Z, SpotDepth);
        item.LocalScale = new Vector3(SpotScale);
        spot.Values().Set(localScale, SpotScale);
    }

    sealed record DumyLightItem(int ID, Vector3 Pos, float Radius, Color Color, MeshRenderer Spot);
}
