using Engine.Ui;

namespace Engine.Kit;

/// <summary>An image that fills the area. The texture has to be disposed by its creator.</summary>
[ForScripts]
public sealed class Image : Widget<GLoader>
{
    public Image() => View.Fill = LoaderFill.Stretch;

    public UITexture? Texture { get => View.Texture; set => View.Texture = value; }
}
