using System.Numerics;
using Engine.Display;
using Engine.Graphics;

namespace Engine.Ui;

/// <summary>The texture to which an object is drawn before it is shown.</summary>
sealed class Painting : IDisposable
{
    /// <summary>The blur's radius at full strength, in design units.</summary>
    const float MaxBlurRadius = 48;

    static readonly Material material = new(Shaders.Find("Sprite")) { State = new DrawState(Blend.Premultiplied) };

    readonly DrawCalls content = new();
    readonly Mesh quad = new();
    readonly ShaderValues values = new();

    /// <summary>The ids of the open requests, see <see cref="DisplayObject.EnterPaintingMode"/>.</summary>
    public HashSet<int> Requestors { get; } = [];

    public float BlurSize { get; set; }

    /// <summary>The area around the object that is included in the texture.</summary>
    public Margin Margin { get; set; }

    public Texture? Target { get; private set; }

    /// <summary>Draws the content to the texture, and returns a draw call that shows the texture.</summary>
    /// <param name="round">Shows only the ellipse that fits into the texture.</param>
    public DrawItem Paint(DrawGroup group, Vector2 size, in Matrix4x4 toScreen, Box? clip, bool round)
    {
        float scale = GRoot.ContentScaleFactor;
        var start = new Vector2(Margin.Left, Margin.Top);
        size += start + new Vector2(Margin.Right, Margin.Bottom);
        EnsureTarget((int)MathF.Ceiling(size.X * scale), (int)MathF.Ceiling(size.Y * scale), round);
        content.Clear();
        group.EmitContent(content, Matrix3x2.CreateTranslation(start) * Matrix3x2.CreateScale(scale), clip: null);
        Screen.Gpu.Draw(DrawPass.Flat(Target, Target!.Area) with { ClearColor = Color.Clear }, content.Items);
        if (BlurSize > 0)
            Screen.Gpu.Blur(Target, Target, BlurSize * MaxBlurRadius * scale);
        return new DrawItem
        {
            Mesh = quad,
            Count = quad.IndexCount,
            Material = material,
            Values = values,
            World = Matrix4x4.CreateScale(1 / scale) * Matrix4x4.CreateTranslation(new Vector3(-start, 0)) * toScreen,
            Clip = clip,
        };
    }

    public void Dispose()
    {
        Target?.Dispose();
        quad.Dispose();
    }

    void EnsureTarget(int width, int height, bool round)
    {
        (width, height) = (Math.Max(1, width), Math.Max(1, height));
        if (Target is { Alive: true } && Target.Width == width && Target.Height == height)
            return;
        Target?.Dispose();
        Target = Screen.Gpu.CreateTexture(width, height, TextureKind.Target, TextureWrap.Clamp, smooth: true, []);
        values.Set(UIMaterials.MainTexture, Target);
        quad.Clear();
        if (round)
            quad.AddRoundPicture(new UITexture(Target), new Vector2(width, height));
        else
            quad.AddPicture(new UITexture(Target), new Rect(0, 0, width, height));
    }
}
