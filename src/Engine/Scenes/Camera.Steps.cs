using Engine.Display;
using Engine.Graphics;

namespace Engine.Scenes;

/// <summary>A component beside a camera that gets the camera's picture first and passes it on, changed or as it is.</summary>
public interface IImageStep
{
    /// <summary>Fills the target, which has any content before.</summary>
    /// <param name="target">Null is the window.</param>
    void Pass(Texture picture, Texture? target);
}

public sealed partial class Camera
{
    /// <summary>Stands in for the window while a later camera needs what earlier ones have drawn there.</summary>
    static Texture? canvas;

    readonly List<IImageStep> steps = [];

    Texture? Output => Target ?? canvas;

    /// <summary>The window can't be drawn from, so all cameras draw to a texture when one of them has to.</summary>
    static void BeginCanvas()
    {
        foreach (var camera in drawing)
        {
            camera.FindSteps();
            if (canvas != null || camera.steps.Count == 0 || camera.Target != null || camera.Clear == ClearMode.Color)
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

    void FindSteps()
    {
        steps.Clear();
        for (int i = 0; i < Object.Components.Count; i++)
        {
            if (Object.Components[i] is IImageStep step && Object.Components[i].Running)
                steps.Add(step);
        }
    }

    /// <summary>Draws the picture apart, and hands it from step to step to where it belongs.</summary>
    void DrawInSteps()
    {
        var targets = Screen.Gpu.Targets;
        var picture = targets.Take(PixelWidth, PixelHeight, TextureKind.DepthTarget);
        if (Clear != ClearMode.Color && Output != null)
            Screen.Gpu.Copy(Output, picture);
        DrawTo(picture);
        for (int i = 0; i < steps.Count; i++)
        {
            bool last = i == steps.Count - 1;
            var next = last ? Output : targets.Take(PixelWidth, PixelHeight);
            Pass(steps[i], picture, next);
            targets.Return(picture);
            if (!last)
                picture = next!;
        }
    }

    void Pass(IImageStep step, Texture picture, Texture? next)
    {
        try
        {
            step.Pass(picture, next);
        }
        catch (Exception e)
        {
            Log.Error($"{step.GetType().Name} with the picture of the camera \"{Object.Name}\"", e);
            Screen.Gpu.Copy(picture, next);
        }
    }
}
