using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Ui;

namespace Game;

/// <summary>Added to the UI camera: captures all windows.</summary>
[ForScripts]
public sealed class UICaptureHelper : Component
{
    /// <summary>Draws all windows into a texture of any size. Areas without windows stay transparent.</summary>
    public void Capture(Texture target)
    {
        var gpu = Screen.Gpu;
        var screenshot = gpu.Targets.Take(Screen.Width, Screen.Height);
        Stage.Instance.DrawTo(screenshot);
        gpu.Copy(screenshot, target);
        gpu.Targets.Return(screenshot);
    }
}
