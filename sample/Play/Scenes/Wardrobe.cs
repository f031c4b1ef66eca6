using Game;
using static Game.ActorFaceEnum;

namespace Play.Scenes;

/// <summary>The player in other hair and clothes, with hats and tools: builds laid over the figure's own.</summary>
public sealed class Wardrobe : FigureScene
{
    static readonly string[][] looks =
    [
        [],
        ["braid", "dungarees", "axe"],
        ["curls", "coat", "pickaxe"],
        ["braid", "straw", "spear"],
        ["curls", "bobble", "coat"],
        ["acorn", "dungarees"],
    ];

    protected override void Furnish()
    {
        AddCamera(11.4f);
        for (int i = 0; i < looks.Length; i++)
        {
            float x = i % 3 * 3 - 4;
            float z = i < 3 ? 0.3f : -2.3f;
            Dress(Stand("player", x, z, FACING_RIGHT), looks[i]);
            Dress(Stand("player", x + 1, z, FACING_DOWN), looks[i]);
            Dress(Stand("player", x + 2, z, FACING_UP), looks[i]);
        }
    }

    static void Dress(JAnimRender figure, string[] look)
    {
        foreach (string thing in look)
            figure.AddOverrideBuild("player_" + thing);
    }
}
