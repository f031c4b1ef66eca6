using Engine.Display;
using Engine.Graphics;

namespace Engine.Scenes;

/// <summary>A post-processing effect. Add it to the object of a camera.</summary>
public interface IImageEffect
{
    /// <summary>Draws the image to the target, whose content is undefined.</summary>
    /// <param name="target">Null means the window.</param>
    void Apply(Texture picture, Texture? target);
}

public sealed partial class Camera
{
    /// <summary>Replaces the window as the target while one of the cameras needs the window's previous content.</summary>
    static Texture? canvas;

    readonly List<IImageEffect> effects = [];

    Texture? Output => Target ?? canvas;

    /// <summary>The window's content can't be read. If one of the cameras needs it, all draw to a texture instead.</summary>
    static void BeginCanvas()
    {
        foreach (var camera in sortedByDepth)
        {
            camera.FindEffects();
            if (canvas != null || camera.effects.Count == 0 || camera.Target != null || camera.Clear == ClearMode.Color)
                continue;
            canvas = Screen.Gpu.Targets.Take(Screen.Width, Screen.Height, TextureKind.DepthTarget);
            Screen.Gpu.Draw(new DrawPass { Target = canvas, ClearColor = Color.Black, ClearDepth = true }, []);
        }
    }

    static void EndCanvas()
    {
        if (canvas == null)
            return;
        Screen.Gpu.Copy(canvas, null);
        Screen.Gpu.Targets.Return(canvas);
        canvas = null;
    }

    void FindEffects()
    {
        effects.Clear();
        for (int i = 0; i < Object.Components.Count; i++)
        {
            if (Object.Components[i] is IImageEffect effect && Object.Components[i].Running)
                effects.Add(effect);
        }
    }

    /// <summary>Draws to a texture, to which all effects are applied.</summary>
    void DrawWithEffects()
    {
        var targets = Screen.Gpu.Targets;
        var picture = targets.Take(PixelWidth, PixelHeight, TextureKind.DepthTarget);
        if (Clear != ClearMode.Color && Output != null)
            Screen.Gpu.Copy(Output, picture);
        DrawTo(picture);
        for (int i = 0; i < effects.Count; i++)
        {
            bool last = i == effects.Count - 1;
            var next = last ? Output : targets.Take(PixelWidth, PixelHeight);
            Apply(effects[i], picture, next);
            targets.Return(picture);
            if (!last)
                picture = next!;
        }
    }

    void Apply(IImageEffect effect, Texture picture, Texture? next)
    {
        try
        {
            effect.Apply(picture, next);
        }
        catch (Exception e)
        {
            Log.Error($"{effect.GetType().Name} can't process the image of the camera \"{Object.Name}\"", e);
            Screen.Gpu.Copy(picture, next);
        }
    }
}
