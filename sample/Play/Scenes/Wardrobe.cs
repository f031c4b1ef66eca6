/*
 * Shows each look on three figures side by side, facing right, down and up. Furnish lays out the
 * looks in two rows of three, and Dress replaces images and colors the hair.
 */
using Game;
using static Game.ActorFaceEnum;

namespace Play.Scenes;

/// <summary>The player with different hair, clothes, hats and tools, whose images replace some of the figure's own.</summary>
public sealed class Wardrobe : FigureScene
{
    const float Gap = 1.9f;

    static readonly (string Hair, string[] Things)[] looks =
    [
        ("#ffffff", []),
        ("#e0aa54", ["braid", "dungarees", "axe"]),
        ("#8a5636", ["curls", "coat", "pickaxe"]),
        ("#c8593c", ["braid", "straw", "spear"]),
        ("#5a4b48", ["curls", "bobble", "coat"]),
        ("#e2bd6c", ["tousled", "acorn", "dungarees"]),
    ];

    protected override void Furnish()
    {
        AddCamera(22);
        for (int i = 0; i < looks.Length; i++)
        {
            // The columns start at -4, -1 and 2 gaps. With three figures each, they fill the
            // places from -4 to 4 evenly around the center.
            float x = (i % 3 * 3 - 4) * Gap;
            float z = i < 3 ? 0.6f : -4.4f;
            Dress(Stand("player", x, z, FACING_RIGHT), looks[i]);
            Dress(Stand("player", x + Gap, z, FACING_DOWN), looks[i]);
            Dress(Stand("player", x + 2 * Gap, z, FACING_UP), looks[i]);
        }
    }

    static void Dress(JAnimRender figure, (string Hair, string[] Things) look)
    {
        // "axe" stands for the build "player_axe". A look without things keeps the figure's own
        // images.
        foreach (string thing in look.Things)
            figure.AddOverrideBuild("player_" + thing);
        figure.OverrideSymbolsColor("hair", HairColor(look.Hair));
    }
}
