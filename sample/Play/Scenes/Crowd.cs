using Game;

namespace Play.Scenes;

/// <summary>Three hundred figures at once, most of them running.</summary>
public sealed class Crowd : FigureScene
{
    const int Columns = 25;
    const int Rows = 12;
    const float Gap = 1.9f;

    protected override void Furnish()
    {
        AddCamera(58);
        for (int i = 0; i < Columns * Rows; i++)
        {
            float x = (i % Columns - Columns / 2) * Gap;
            float z = (i / Columns - Rows / 2) * Gap;
            string animation = i % 3 == 0 ? "idle_loop" : "run_loop";
            var figure = Stand(Creatures[i * 5 % Creatures.Length], x, z, (ActorFaceEnum)(i % 8), animation);
            figure.mFrameIdx = i * 7 % 60;
        }
    }
}
