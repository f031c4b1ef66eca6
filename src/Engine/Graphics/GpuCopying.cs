using System.Numerics;

namespace Engine.Graphics;

/// <summary>Copies on the GPU: whole pictures drawn over whole targets.</summary>
public static class GpuCopying
{
    static readonly int picture = ShaderValue.Number("_MainTex");
    static readonly int scaleAndOffset = ShaderValue.Number("_MainTex_ST");
    static readonly int blurStep = ShaderValue.Number("_BlurStep");
    static readonly ShaderValues slot = new();
    static readonly Mesh sheet = MakeSheet();
    static readonly Material plain = new(Shaders.Find("Copy"));
    static readonly Material blur = new(Shaders.Find("Blur"));

    /// <param name="target">Null is the window.</param>
    /// <param name="material">Colours the target, and reads the source as "_MainTex". Null copies the pixels as they are.</param>
    /// <param name="scale">How much of the source is seen: 1,1 is all of it.</param>
    /// <param name="offset">Where that part begins; 0,0 is the bottom left.</param>
    public static void Copy(
        this IGpu gpu, Texture source, Texture? target, Material? material = null,
        Vector2? scale = null, Vector2 offset = default)
    {
        var size = scale ?? Vector2.One;
        slot.Set(picture, source);
        slot.Set(scaleAndOffset, new Vector4(size, offset.X, offset.Y));
        var pass = new DrawPass { Target = target, Camera = Matrix4x4.Identity, Projection = Matrix4x4.Identity };
        var item = new DrawItem
        {
            Mesh = sheet,
            Count = sheet.IndexCount,
            Material = material ?? plain,
            Slot = slot,
            World = Matrix4x4.Identity,
        };
        gpu.Draw(pass, new ReadOnlySpan<DrawItem>(in item));
        slot.Clear();
    }

    /// <param name="radius">How many of the source's pixels run into each other.</param>
    public static void Blur(this IGpu gpu, Texture source, Texture target, float radius)
    {
        // The few samples of the shader cover a wide radius only on a smaller picture.
        float shrink = Math.Max(1, radius / 4);
        int width = Math.Max(1, (int)(source.Width / shrink));
        int height = Math.Max(1, (int)(source.Height / shrink));
        float step = radius / 4 / shrink;
        var across = gpu.Targets.Take(width, height);
        var both = gpu.Targets.Take(width, height);
        blur.Values.Set(blurStep, new Vector4(step / width, 0, 0, 0));
        gpu.Copy(source, across, blur);
        blur.Values.Set(blurStep, new Vector4(0, step / height, 0, 0));
        gpu.Copy(across, both, blur);
        gpu.Copy(both, target);
        gpu.Targets.Return(across);
        gpu.Targets.Return(both);
    }

    static Mesh MakeSheet()
    {
        var mesh = new Mesh();
        mesh.AddQuad(
            new Vertex(new Vector3(-1, 1, 0), new Vector2(0, 1)),
            new Vertex(new Vector3(1, 1, 0), new Vector2(1, 1)),
            new Vertex(new Vector3(1, -1, 0), new Vector2(1, 0)),
            new Vertex(new Vector3(-1, -1, 0), new Vector2(0, 0)));
        return mesh;
    }
}
