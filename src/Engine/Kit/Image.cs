using Engine.Ui;

namespace Engine.Kit;

/// <summary>A picture, stretched over the area. It belongs to whoever made it.</summary>
[ForScripts]
public sealed class Image : Widget<GLoader>
{
    public Image() => View.Fill = LoaderFill.Stretch;

    public UITexture? Texture { get => View.Texture; set => View.Texture = value; }
}
