using Engine.Display;
using Engine.Graphics;
using Engine.Ui;

namespace Game;

/// <summary>A modal window or coloured popup, with how the windows below it looked when it opened.</summary>
public sealed class PopupLayerStruct : ObjectPoolItem<PopupLayerStruct>
{
    public GObject? obj { get; private set; }

    /// <summary>A small picture; none while the record waits in its pool.</summary>
    public Texture? uiTex { get; private set; }

    public void Capture(GObject above)
    {
        obj = above;
        var gpu = Screen.Gpu;
        uiTex = gpu.Targets.Take(SceneBlurHelper.Width, SceneBlurHelper.Height);
        var whole = gpu.Targets.Take(Screen.Width, Screen.Height);
        Stage.Instance.DrawTo(whole);
        gpu.Copy(whole, uiTex);
        gpu.Targets.Return(whole);
    }

    public override void poolRecycle()
    {
        if (uiTex != null)
            Screen.Gpu.Targets.Return(uiTex);
        (obj, uiTex) = (null, null);
        base.poolRecycle();
    }
}
