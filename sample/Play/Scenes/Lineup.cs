using static Game.ActorFaceEnum;

namespace Play.Scenes;

/// <summary>All figures from the side, the front and the back.</summary>
public sealed class Lineup : FigureScene
{
    protected override void Furnish()
    {
        AddCamera(29);
        for (int i = 0; i < Creatures.Length; i++)
        {
            float x = i * 3.1f - 9.8f;
            Stand(Creatures[i], x, 4.6f, FACING_RIGHT);
            Stand(Creatures[i], x, -1.2f, FACING_DOWN);
            Stand(Creatures[i], x, -6.5f, FACING_UP);
        }
    }
}
