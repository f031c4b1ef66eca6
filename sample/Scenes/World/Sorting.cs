using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Scenes;

/// <summary>
/// The order of drawing: nearer figures cover those behind them, sorting orders decide about the ground and the sign, and a
/// translucent figure with several parts (on the right) doesn't shine through itself.
/// </summary>
public sealed class Sorting : TestScene
{
    const string DepthOnly = """
        #pragma blend none
        #pragma depth test write
        #pragma color none

        void main()
        {
            if (texture(_MainTex, uv).a < 0.5)
                discard;
            color = vec4(0);
        }
        """;

    protected override void Build()
    {
        Shaders.AddSource(file => file == "Scenes/DepthOnly.glsl" ? DepthOnly : null);
        Meadow.AddCamera();
        Meadow.Lay(Ink.Paving(), 0, -1.5f, new Vector2(14, 2));
        var (tree, stone) = (Ink.Tree(), Ink.Stone());
        for (int i = 0; i < 5; i++)
        {
            Meadow.Stand(tree, i * 0.9f - 4.5f, 2 - i * 0.8f);
            Meadow.Stand(stone, i * 0.9f - 3.9f, 2 - i * 0.8f);
        }

        // Behind all others, but drawn last.
        var sign = Meadow.Stand(Ink.Leaf(), -4.6f, 4);
        (sign.SortingOrder, sign.Size) = (10, new Vector2(1.2f));

        Meadow.Stand(stone, 2, 1.5f);
        Meadow.Stand(stone, 4.2f, 1.5f);
        AddFadingFigure("without depth", 1.6f, withDepth: false);
        AddFadingFigure("with depth", 3.9f, withDepth: true);
    }

    /// <summary>Adds a figure of two overlapping trees, each half transparent.</summary>
    /// <param name="withDepth">Whether the front tree hides the other one.</param>
    static void AddFadingFigure(string name, float x, bool withDepth)
    {
        var figure = new SceneObject(name);
        figure.Transform.Position = new Vector3(x, 0, 0);
        figure.Transform.EulerAngles = new Vector3(Meadow.Tilt, 0, 0);
        var renderer = figure.Add<MeshRenderer>();
        renderer.Mesh = new Mesh();
        Sprite[] parts = [Ink.Tree("#c8593c"), Ink.Tree("#d59c45")];
        for (int i = 0; i < parts.Length; i++)
        {
            AddPart(renderer.Mesh, new Vector3(i * 0.6f, i * 0.3f, -0.01f * i));
            renderer.Materials.Add(PartMaterial("Sprite", new DrawState(Blend.Alpha, DepthTest: true)));
            renderer.Values(i).Set("_MainTex", parts[i].Texture);
            renderer.Values(i).Set("_Color", Color.White.WithAlpha(0.5f));
        }
        for (int i = 0; withDepth && i < parts.Length; i++)
        {
            renderer.Materials.Add(new Material(Shaders.Find("Scenes/DepthOnly")));
            renderer.Values(parts.Length + i).Set("_MainTex", parts[i].Texture);
        }
    }

    static Material PartMaterial(string shader, DrawState state) => new(Shaders.Find(shader)) { State = state };

    static void AddPart(Mesh mesh, Vector3 at)
    {
        int first = mesh.IndexCount;
        mesh.AddQuad(
            new Vertex(at + new Vector3(-1, 2.8f, 0), new Vector2(0, 1)),
            new Vertex(at + new Vector3(1, 2.8f, 0), new Vector2(1, 1)),
            new Vertex(at + new Vector3(1, 0, 0), new Vector2(1, 0)),
            new Vertex(at + new Vector3(-1, 0, 0), new Vector2(0, 0)));
        mesh.SubMeshes.Add(new SubMesh(first, mesh.IndexCount - first));
    }
}
