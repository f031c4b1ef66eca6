/*
 * Furnish places one row of figures for each animation and collects them in a list, from which
 * Draw turns them by the game clock.
 */
using Engine;
using Game;

namespace Play.Scenes;

/// <summary>All figures, standing and running. Every second, each turns to the next of the eight directions.</summary>
public sealed class Figures : FigureScene
{
    const int Directions = 8;

    readonly List<JAnimRender> turning = [];

    protected override void Furnish()
    {
        AddCamera(27);
        // Opening the scene again must not leave figures of the previous run in the list.
        turning.Clear();
        foreach (string animation in new[] { "idle_loop", "run_loop" })
        {
            for (int i = 0; i < Creatures.Length; i++)
            {
                float z = animation == "idle_loop" ? 1.5f : -4.6f;
                turning.Add(Stand(Creatures[i], i * 3.1f - 9.8f, z, ActorFaceEnum.FACING_DOWN, animation));
            }
        }
    }

    protected override void Draw()
    {
        for (int i = 0; i < turning.Count; i++)
        {
            // The figure at index 3 after 6.4 seconds: (3 + 6) % 8 = 1.
            int direction = (i + (int)Clock.GameTime) % Directions;
            if (turning[i].PlayFace != (ActorFaceEnum)direction)
                turning[i].UpdateFace(direction);
        }
    }
}
