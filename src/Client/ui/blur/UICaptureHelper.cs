using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Ui;

namespace Game;

/// <summary>Beside the windows' camera: takes pictures of all windows as they look now.</summary>
[ForScripts]
public sealed class UICaptureHelper : Component
{
    /// <summary>Fills a target of any size, clear where no window is.</summary>
    public void Capture(Texture target)
    {
        var gpu = Screen.Gpu;
        var whole = gpu.Targets.Take(Screen.Width, Screen.Height);
        Stage.Instance.DrawTo(whole);
        gpu.Copy(whole, target);
        gpu.Targets.Return(whole);
    }
}
