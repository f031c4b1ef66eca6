using System.Numerics;
using Engine.Display;
using Engine.Graphics;

namespace Game;

/// <summary>
/// A texture with the land around the view, seen from above. Water uses it to draw the shore. It is only redrawn after the
/// view has moved far enough or the ground has changed.
/// </summary>
sealed class LandMask : IDisposable
{
    const int Pixels = 1024;

    /// <summary>The side of the area in the texture, in world units. It is slightly more than the screen can show.</summary>
    const float Side = 96;

    const float RedrawDistance = 12;

    /// <summary>The width of foam and shallow water, in world units.</summary>
    const float ShoreBlur = 2.4f;

    /// <summary>The distance from the land to deep water, in world units.</summary>
    const float DepthBlur = 14;

    readonly List<DrawItem> items = [];
    Texture? land;
    Texture? shore;
    Texture? depth;
    Material? material;
    Vector2 center;
    int lastVersion = -1;

    public void Update(Vector3 view, QZTilemap[] tilemaps)
    {
        var target = new Vector2(MathF.Round(view.X / RedrawDistance), MathF.Round(view.Z / RedrawDistance)) * RedrawDistance;
        int version = Version(tilemaps);
        if (version == lastVersion && target == center && land is { Alive: true })
            return;
        (lastVersion, center) = (version, target);
        Prepare();
        Collect(tilemaps);
        Draw();
    }

    public void Dispose()
    {
        Show(land: null, shore: null, depth: null);
        land?.Dispose();
        shore?.Dispose();
        depth?.Dispose();
        land = null;
    }

    void Prepare()
    {
        if (land is { Alive: true })
            return;
        var gpu = Screen.Gpu;
        land = gpu.CreateTexture(Pixels, Pixels, TextureKind.Target, TextureWrap.Clamp, smooth: true, []);
        shore = gpu.CreateTexture(Pixels / 4, Pixels / 4, TextureKind.Target, TextureWrap.Clamp, smooth: true, []);
        depth = gpu.CreateTexture(Pixels / 16, Pixels / 16, TextureKind.Target, TextureWrap.Clamp, smooth: true, []);
        Show(land, shore, depth);
        material ??= new Material(Shaders.Find("Tovrin/LandMask"));
    }

    static void Show(Texture? land, Texture? shore, Texture? depth)
    {
        Screen.Gpu.Globals.Set("_LandTex", land);
        Screen.Gpu.Globals.Set("_ShoreTex", shore);
        Screen.Gpu.Globals.Set("_DepthTex", depth);
    }

    void Collect(QZTilemap[] tilemaps)
    {
        items.Clear();
        foreach (var tilemap in tilemaps)
        {
            // The sea and the webs on the ground aren't land.
            var renderer = tilemap.grid!.meshRenderer;
            if (tilemap.enableSubmesh || renderer.SortingOrder >= WorldMapPainter.SORTING_ORDER_ROAD)
                continue;
            if (renderer.Mesh is not { } mesh)
                continue;
            items.Add(new DrawItem
            {
                Mesh = mesh,
                Count = mesh.IndexCount,
                Material = material!,
                Values = renderer.Values(),
                World = renderer.Transform.World,
            });
        }
    }

    void Draw()
    {
        var gpu = Screen.Gpu;
        var pass = new DrawPass
        {
            Target = land,
            ClearColor = Color.Clear,

            // Looks down: the world's z axis points up in the texture, and the height becomes the depth.
            Camera = new Matrix4x4(1, 0, 0, 0, 0, 0, -1, 0, 0, 1, 0, 0, -center.X, -center.Y, 1, 1),
            Projection = Matrix4x4.CreateOrthographicLeftHanded(Side, Side, 0, 2),
        };
        gpu.Draw(pass, System.Runtime.InteropServices.CollectionsMarshal.AsSpan(items));
        const float pixelsPerUnit = Pixels / Side;
        gpu.Blur(land!, shore!, ShoreBlur * pixelsPerUnit);
        gpu.Blur(shore!, depth!, DepthBlur * pixelsPerUnit / 4);
        gpu.Globals.Set("_LandArea", new Vector4(center - new Vector2(Side / 2), Side, Side));
    }

    /// <summary>Changes with the mesh of any layer except water.</summary>
    static int Version(QZTilemap[] tilemaps)
    {
        int version = 0;
        foreach (var tilemap in tilemaps)
        {
            if (!tilemap.enableSubmesh)
                version += tilemap.grid!.meshRenderer.Mesh?.Version ?? 0;
        }
        return version;
    }
}
