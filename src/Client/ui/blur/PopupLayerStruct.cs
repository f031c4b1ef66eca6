using Engine.Display;
using Engine.Graphics;
using Engine.Ui;

namespace Game;

/// <summary>Holds a modal window or a popup with a coloured overlay, and an image of the windows below.</summary>
public sealed class PopupLayerStruct : ObjectPoolItem<PopupLayerStruct>
{
    public GObject? obj { get; private set; }

    /// <summary>Null while this object is in its pool.</summary>
    public Texture? uiTex { get; private set; }

    public void Capture(GObject above)
    {
        obj = above;
        uiTex = Screen.Gpu.Targets.Take(SceneBlurHelper.Width, SceneBlurHelper.Height);
        GameApp.Instance.FairyManager.uiCaptureHelper.Capture(uiTex);
    }

    /// <returns>The index of the object's layer, or -1.</returns>
    public static int FindPopupStackIndexByObj(List<PopupLayerStruct> stack, GObject? obj) =>
        obj == null ? -1 : stack.FindIndex(layer => layer.obj == obj);

    public override void poolRecycle()
    {
        if (uiTex != null)
            Screen.Gpu.Targets.Return(uiTex);
        (obj, uiTex) = (null, null);
        base.poolRecycle();
    }
}
