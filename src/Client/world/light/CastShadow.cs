using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>
/// The shadow that a standing picture throws on the ground: the picture itself, laid down. It follows the renderer on the
/// object above its own, whatever that shows.
/// </summary>
public sealed class CastShadow : Renderer
{
    /// <summary>How far a point throws its shadow to the right, and towards the viewer, for each unit that it is high.</summary>
    const float Aside = 0.62f;
    const float Near = 0.47f;

    static Material? shade;

    /// <summary>Where the end of a shadow lies for each unit of height, as the latest camera saw it.</summary>
    static Vector3 fall;

    MeshRenderer? source;
    JAnimRender? figure;

    /// <summary>It is seen beside what casts it, too.</summary>
    public override Bounds? Bounds
    {
        get
        {
            if (Source?.Bounds is not { IsEmpty: false } box)
                return Engine.Scenes.Bounds.Empty;
            var reach = fall * box.Size.Y;
            return new Bounds(Vector3.Min(box.Min, box.Min + reach), Vector3.Max(box.Max, box.Max + reach));
        }
    }

    /// <summary>Cleared by whoever else shades the ground under its foot.</summary>
    public bool ShadesFoot { get; set; } = true;

    /// <summary>Where it stands, and how far its picture reaches to the narrower side; null when there is no shade.</summary>
    internal (Vector3 Place, float Half)? Foot
    {
        get
        {
            if (!ShadesFoot || Source is not { Running: true, MeshBounds: { IsEmpty: false } box }
                || figure is { mTextureLoaded: false })
                return null;
            var standing = source!.Transform.World;
            float scale = new Vector3(standing.M21, standing.M22, standing.M23).Length();
            return (standing.Translation, MathF.Min(-box.Min.X, box.Max.X) * scale);
        }
    }

    MeshRenderer? Source
    {
        get
        {
            if (source is not { Alive: true })
                (source, figure) = (Transform.Parent?.Object.Get<MeshRenderer>(), Transform.Parent?.Object.Get<JAnimRender>());
            return source;
        }
    }

    /// <summary>Gives an object's picture a shadow.</summary>
    public static void AddTo(SceneObject standing) =>
        new SceneObject("shadow", standing.Transform) { Layer = GroundShadows.Layer }.Add<CastShadow>();

    protected override void OnEnabled()
    {
        base.OnEnabled();
        FootShades.Add(this);
    }

    protected override void OnDisabled()
    {
        base.OnDisabled();
        FootShades.Remove(this);
    }

    protected override Mesh? Show(Camera camera, out Matrix4x4 world)
    {
        world = default;
        if (Source is not { Running: true, Mesh: { } mesh })
            return null;
        shade ??= new Material(Shaders.Find("Tovrin/ShadowShader"));
        while (Materials.Count < mesh.SubMeshCount)
            Materials.Add(shade);
        for (int i = 0; i < mesh.SubMeshCount; i++)
        {
            if (source!.Values(i).TryGet(MainTexture, out _, out var texture))
                Values(i).Set(MainTexture, texture);
        }
        world = LieDown(source!.Transform.World, camera.Transform.Right);
        return mesh;
    }

    /// <summary>The object's width stays; its height runs along the ground.</summary>
    static Matrix4x4 LieDown(in Matrix4x4 standing, Vector3 right)
    {
        var across = new Vector3(standing.M11, 0, standing.M13);
        float height = new Vector3(standing.M21, standing.M22, standing.M23).Length();
        var away = Vector3.Cross(right, Vector3.UnitY);
        fall = Aside * right - Near * away;
        var up = height * fall;
        return new Matrix4x4(
            across.X, 0, across.Z, 0, up.X, 0, up.Z, 0, 0, 0, 0, 0, standing.M41, standing.M42, standing.M43, 1);
    }
}
