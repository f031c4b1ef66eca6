using Engine.Graphics;
using static Game.ActorFaceEnum;

namespace Play.Scenes;

/// <summary>
/// Figures that are translucent, highlighted, tinted, or visible through an object in front of them. A figure behind a
/// translucent player shines through, but the player's own parts don't shine through each other.
/// </summary>
public sealed class Fading : FigureScene
{
    protected override void Furnish()
    {
        AddCamera(15);
        Stand("bramblehog", -6.1f, 0.4f, FACING_RIGHT);
        Stand("player", -6.1f, -1.1f, FACING_DOWN).ModelColor = Color.White.WithAlpha(0.5f);
        Stand("player", -3.4f, -1.1f, FACING_DOWN).BShowHightLight = true;
        Stand("player", -1.1f, -1.1f, FACING_DOWN).AddColor = new Color(0.4f, 0, 0);
        AddTintedFigure(1.1f);
        Stand("player", 3.8f, 0.0f, FACING_DOWN).xrayOn = true;
        Stand("mossback", 4.6f, -1.7f, FACING_RIGHT);
    }

    static void AddTintedFigure(float x)
    {
        var figure = Stand("player", x, -1.1f, FACING_DOWN);
        figure.OverrideSymbolsColor("hair", new Color(0.4f, 0.9f, 1));
        figure.AddHideSymbols("scarf");
        figure.AddHideLayers("scarftail");
    }
}
