using Engine.Ui;

namespace Game;

/// <summary>Gives each modal window and coloured popup what lies behind it as a blurred picture.</summary>
sealed class ModalBackdrop
{
    readonly List<PopupLayerStruct> layers = [];

    /// <summary>Something opens: what is below it is kept as it looks now.</summary>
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

    /// <summary>Goes on to the next one when the highest was closed.</summary>
    public void ShowBelow(GObject above)
    {
        int index = PopupLayerStruct.FindPopupStackIndexByObj(layers, above);
        if (index < 0)
            return;
        while (layers.Count > index + 1)
            Drop();
        if (GameApp.Instance.FairyManager.sceneBlurHelper is { } blur && blur.uiTex != layers[index].uiTex)
            blur.uiTex = layers[index].uiTex;
    }

    /// <summary>Nothing modal is seen any more. What is only hidden finds its picture again.</summary>
    public void Close()
    {
        if (layers.Count == 0)
            return;
        while (layers.Count > 0 && layers[^1].obj?.Parent == null)
            Drop();
        GameApp.Instance.FairyManager.sceneBlurHelper?.uiTex = null;
    }

    void Drop()
    {
        ObjectPool<PopupLayerStruct>.Delete(layers[^1]);
        layers.RemoveAt(layers.Count - 1);
    }
}
