using static Game.ActorFaceEnum;

namespace Play.Scenes;

/// <summary>All figures from the side, from the front and from behind.</summary>
public sealed class Lineup : FigureScene
{
    protected override void Furnish()
    {
        AddCamera(15);
        for (int i = 0; i < Creatures.Length; i++)
        {
            float x = i * 1.6f - 5;
            Stand(Creatures[i], x, 2.4f, FACING_RIGHT);
            Stand(Creatures[i], x, -0.6f, FACING_DOWN);
            Stand(Creatures[i], x, -3.4f, FACING_UP);
        }
    }
}
