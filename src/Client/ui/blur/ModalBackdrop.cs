using Engine.Ui;

namespace Game;

/// <summary>Shows a blurred background behind modal windows, and behind popups with a coloured overlay.</summary>
sealed class ModalBackdrop
{
    readonly List<PopupLayerStruct> layers = [];

    /// <summary>Called when a modal object opens. Captures the windows below it.</summary>
    public void Open(GObject above)
    {
        if (GameApp.Instance.FairyManager.sceneBlurHelper == null)
            return;
        var root = GRoot.Instance;
        root.ModalBackground ??= new GImage { Texture = SceneBlurHelper.Picture };
        root.ModalBackground.Visible = false;
        var layer = ObjectPool<PopupLayerStruct>.New();
        layer.Capture(above);
        layers.Add(layer);
        root.ModalBackground.Visible = true;
    }

    /// <summary>Called when the topmost modal object was closed. Shows the background of the next one.</summary>
    public void ShowBelow(GObject above)
    {
        int index = PopupLayerStruct.FindPopupStackIndexByObj(layers, above);
        if (index < 0)
            return;
        while (layers.Count > index + 1)
            RemoveLast();
        if (GameApp.Instance.FairyManager.sceneBlurHelper is { } blur && blur.uiTex != layers[index].uiTex)
            blur.uiTex = layers[index].uiTex;
    }

    /// <summary>Called when no modal object is visible any more. Those that are only hidden keep their background.</summary>
    public void Close()
    {
        if (layers.Count == 0)
            return;
        while (layers.Count > 0 && layers[^1].obj?.Parent == null)
            RemoveLast();
        GameApp.Instance.FairyManager.sceneBlurHelper?.uiTex = null;
    }

    void RemoveLast()
    {
        ObjectPool<PopupLayerStruct>.Delete(layers[^1]);
        layers.RemoveAt(layers.Count - 1);
    }
}
