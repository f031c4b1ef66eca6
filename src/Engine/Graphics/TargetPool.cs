namespace Engine.Graphics;

/// <summary>Targets that are needed for a step of drawing only, used again instead of made anew.</summary>
public sealed class TargetPool(IGpu gpu)
{
    /// <summary>So many frames a target waits for its next use.</summary>
    const int Patience = 120;

    readonly List<Idle> idle = [];
    int frame;

    /// <summary>Gives a target with any content. Hand it back with <see cref="Return"/>, or dispose of it.</summary>
    public Texture Take(int width, int height, TextureKind kind = TextureKind.Target)
    {
        for (int i = idle.Count - 1; i >= 0; i--)
        {
            var texture = idle[i].Texture;
            if (texture.Width != width || texture.Height != height || texture.Kind != kind)
                continue;
            idle.RemoveAt(i);
            return texture;
        }
        return gpu.CreateTexture(width, height, kind, TextureWrap.Clamp, smooth: true, []);
    }

    public void Return(Texture target) => idle.Add(new Idle(target, frame));

    /// <summary>Called once a frame; lets go of what nobody has needed for a while.</summary>
    internal void NextFrame()
    {
        frame++;
        for (int i = idle.Count - 1; i >= 0; i--)
        {
            if (frame - idle[i].Since <= Patience)
                continue;
            idle[i].Texture.Dispose();
            idle.RemoveAt(i);
        }
    }

    readonly record struct Idle(Texture Texture, int Since);
}
