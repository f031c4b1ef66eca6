using Engine.Graphics;
using Engine.Kit;
using Engine.Ui;

namespace Game;

/// <summary>Shows an image with the game's outline effect.</summary>
public sealed class FGUIShaderTest : Widget<GLoader>
{
    public FGUIShaderTest()
    {
        View.Fill = LoaderFill.Fit;
        View.SetOutLine(on: true, new Color(1, 0, 0), width: 5);
    }

    public UITexture? tex { get => View.Texture; set => View.Texture = value; }
}
