using System.Numerics;

namespace Engine.Graphics;

/// <summary>Copies and blurs textures.</summary>
public static class GpuCopying
{
    static readonly int mainTexture = ShaderValue.Id("_MainTex");
    static readonly int scaleAndOffset = ShaderValue.Id("_MainTex_ST");
    static readonly int blurStep = ShaderValue.Id("_BlurStep");
    static readonly ShaderValues copyValues = new();
    static readonly Mesh fullScreenQuad = CreateFullScreenQuad();
    static readonly Material copy = new(Shaders.Find("Copy"));
    static readonly Material blur = new(Shaders.Find("Blur"));

    /// <param name="target">Null means the window.</param>
    /// <param name="material">A material that reads the source from "_MainTex". Null copies the pixels unchanged.</param>
    /// <param name="scale">
    /// The size of the copied part, relative to the source. The default 1,1 is the whole texture.
    /// </param>
    /// <param name="offset">The start of the copied part, relative to the source. 0,0 is the bottom left.</param>
    public static void Copy(
        this IGpu gpu, Texture source, Texture? target, Material? material = null,
        Vector2? scale = null, Vector2 offset = default)
    {
        var size = scale ?? Vector2.One;
        copyValues.Set(mainTexture, source);
        copyValues.Set(scaleAndOffset, new Vector4(size, offset.X, offset.Y));
        var pass = new DrawPass { Target = target, Camera = Matrix4x4.Identity, Projection = Matrix4x4.Identity };
        var item = new DrawItem
        {
            Mesh = fullScreenQuad,
            Count = fullScreenQuad.IndexCount,
            Material = material ?? copy,
            Values = copyValues,
            World = Matrix4x4.Identity,
        };
        gpu.Draw(pass, new ReadOnlySpan<DrawItem>(in item));
        copyValues.Clear();
    }

    /// <param name="radius">The radius in pixels of the source.</param>
    public static void Blur(this IGpu gpu, Texture source, Texture target, float radius)
    {
        // The shader takes only a few samples, so a wide blur requires a smaller copy.
        float shrink = Math.Max(1, radius / 4);
        int width = Math.Max(1, (int)(source.Width / shrink));
        int height = Math.Max(1, (int)(source.Height / shrink));
        float step = radius / 4 / shrink;
        var blurredRows = gpu.Targets.Take(width, height);
        var blurred = gpu.Targets.Take(width, height);
        blur.Values.Set(blurStep, new Vector4(step / width, 0, 0, 0));
        gpu.Copy(source, blurredRows, blur);
        blur.Values.Set(blurStep, new Vector4(0, step / height, 0, 0));
        gpu.Copy(blurredRows, blurred, blur);
        gpu.Copy(blurred, target);
        gpu.Targets.Return(blurredRows);
        gpu.Targets.Return(blurred);
    }

    static Mesh CreateFullScreenQuad()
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
