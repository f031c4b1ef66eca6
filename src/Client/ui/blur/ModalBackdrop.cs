using Engine.Ui;

namespace Game;

/// <summary>Shows a blurred background behind modal objects: modal windows, and popups with a coloured overlay.</summary>
sealed class ModalBackdrop
{
    readonly List<PopupLayerStruct> layers = [];

    /// <summary>Called when a modal object opens. Captures the windows below it.</summary>
    public void Open(GObject modal)
    {
        if (GameApp.Instance.FairyManager.sceneBlurHelper == null)
            return;
        var root = GRoot.Instance;
        root.ModalBackground ??= new GImage { Texture = SceneBlurHelper.Picture };
        root.ModalBackground.Visible = false;
        var layer = ObjectPool<PopupLayerStruct>.New();
        layer.Capture(modal);
        layers.Add(layer);
        root.ModalBackground.Visible = true;
    }

    /// <summary>Called when another modal object may be the topmost one. Shows the background that was captured for it.</summary>
    public void ShowBelow(GObject topmost)
    {
        int index = PopupLayerStruct.FindPopupStackIndexByObj(layers, topmost);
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
