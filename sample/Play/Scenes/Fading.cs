using Engine.Graphics;
using Game;
using static Game.ActorFaceEnum;

namespace Play.Scenes;

/// <summary>
/// Figures that are translucent, highlighted, tinted and seen through what covers them. Another one stands behind
/// the first; it shines through, but the first one's own parts don't shine through each other.
/// </summary>
public sealed class Fading : FigureScene
{
    protected override void Furnish()
    {
        AddCamera(8);
        Stand("bramblehog", -3.2f, 0.2f, FACING_RIGHT);
        Stand("player", -3.2f, -0.6f, FACING_DOWN).ModelColor = Color.White.WithAlpha(0.5f);
        Stand("player", -1.8f, -0.6f, FACING_DOWN).BShowHightLight = true;
        Stand("player", -0.6f, -0.6f, FACING_DOWN).AddColor = new Color(0.4f, 0, 0);
        Tinted(0.6f);
        Stand("player", 2, 0, FACING_DOWN).xrayOn = true;
        Stand("mossback", 2.4f, -0.9f, FACING_RIGHT);
    }

    static void Tinted(float x)
    {
        var figure = Stand("player", x, -0.6f, FACING_DOWN);
        figure.OverrideSymbolsColor("hair", new Color(0.4f, 0.9f, 1));
        figure.AddHideSymbols("scarf");
        figure.AddHideLayers("scarftail");
    }
}
