namespace Engine.Graphics;

/// <summary>Reuses temporary targets.</summary>
public sealed class TargetPool(IGpu gpu)
{
    /// <summary>The number of frames after which an unused target is disposed.</summary>
    const int MaxIdleFrames = 120;

    readonly List<Idle> idle = [];
    int frame;

    /// <summary>Returns a target with undefined content. Pass it to <see cref="Return"/> after use, or dispose it.</summary>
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

    /// <summary>Disposes targets that haven't been used for a while. Called once per frame.</summary>
    internal void NextFrame()
    {
        frame++;
        for (int i = idle.Count - 1; i >= 0; i--)
        {
            if (frame - idle[i].Since <= MaxIdleFrames)
                continue;
            idle[i].Texture.Dispose();
            idle.RemoveAt(i);
        }
    }

    readonly record struct Idle(Texture Texture, int Since);
}
