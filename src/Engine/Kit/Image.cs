using Engine.Graphics;
using Engine.Ui;

namespace Engine.Kit;

/// <summary>A picture. It belongs to whoever made it.</summary>
public sealed class Image : Widget<GLoader>
{
    public Image() => View.Fill = LoaderFill.Stretch;

    public UITexture? Texture { get => View.Texture; set => View.Texture = value; }

    /// <summary>Whether it is stretched, or keeps its proportions in the middle of the area.</summary>
    public LoaderFill Fill { get => View.Fill; set => View.Fill = value; }

    /// <summary>Multiplied with the picture's colours.</summary>
    public Color Color { get => View.Color; set => View.Color = value; }
}
