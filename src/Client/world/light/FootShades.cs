using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>The contact shadows of everything that casts a shadow, as one mesh. Without them, units would seem to float.</summary>
sealed class FootShades : Renderer
{
    public const string Paint = "Effect/1000/Materials/Shadow.mat";

    /// <summary>The width of a contact shadow, relative to the narrower side of the image.</summary>
    const float Width = 0.8f;

    /// <summary>The depth of a contact shadow, relative to its width.</summary>
    const float Depth = 0.53f;

    static readonly List<CastShadow> shadowCasters = [];

    readonly Mesh mesh = new(live: true);

    protected override Material? DefaultMaterial { get; } =
        RM.GetInstance().LoadResource<Material>(Paint);

    internal static void Add(CastShadow shadow) => shadowCasters.Add(shadow);

    internal static void Remove(CastShadow shadow)
    {
        // Fill the gap with the last element.
        int index = shadowCasters.LastIndexOf(shadow);
        if (index < 0)
            return;
        shadowCasters[index] = shadowCasters[^1];
        shadowCasters.RemoveAt(shadowCasters.Count - 1);
    }

    protected override Mesh? GetMesh(Camera camera, out Matrix4x4 world)
    {
        world = Matrix4x4.Identity;
        mesh.Clear();
        var right = camera.Transform.Right;
        var away = Vector3.Cross(right, Vector3.UnitY);
        foreach (var shadow in shadowCasters)
        {
            if (shadow.Foot is not var (position, halfWidth) || halfWidth <= 0)
                continue;
            var across = right * (halfWidth * Width);
            var along = away * (halfWidth * Width * Depth);
            mesh.AddQuad(
                new Vertex(position - across + along, new Vector2(0, 1)), new Vertex(position + across + along, Vector2.One),
                new Vertex(position + across - along, new Vector2(1, 0)), new Vertex(position - across - along, Vector2.Zero));
        }
        return mesh;
    }

    protected override void OnDestroy() => mesh.Dispose();
}
