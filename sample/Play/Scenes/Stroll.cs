/*
 * Moves the player on a circle and lets the game's own CameraCtrl follow, with Figures in the
 * place of the game's unit manager. Furnish places the creatures and the player, and hands Figures
 * to the camera. In each frame, Draw computes the player's position from the clock, passes it on
 * through Figures, updates the camera and then picks the side of the player that the camera sees.
 */
using System.Numerics;
using Engine;
using Engine.Scenes;
using Game;

namespace Play.Scenes;

/// <summary>
/// The player walks in a circle among creatures. The game's camera follows, and makes a quarter turn every few seconds. The
/// keys "-" and "=" zoom.
/// </summary>
public sealed class Stroll : FigureScene
{
    const float Radius = 7;
    const float SecondsBetweenTurns = 6;

    /// <summary>The speed at which the player's feet don't slide.</summary>
    const float Pace = 1.95f;

    readonly Figures figures = new();
    JAnimRender player = null!;
    CameraCtrl camera = null!;

    protected override void Furnish()
    {
        AddCamera(width: 24);
        figures.All.Clear();
        for (int i = 0; i < 24; i++)
        {
            // Each step of 1.9 radians is about 109 degrees, which spreads successive creatures in
            // all directions. Their distances repeat as 3, 7, 11 and 15.
            var (sin, cos) = MathF.SinCos(i * 1.9f);
            float distance = 3 + i % 4 * 4;

            // All creatures except the first two, which are people.
            figures.All.Add(Stand(Creatures[2 + i % 5], cos * distance, sin * distance, (ActorFaceEnum)(i % 8)));
        }
        // The same place and direction that Draw computes for the angle 0.
        figures.All.Add(player = Stand("player", Radius, 0, ActorFaceEnum.FACING_UP, "run_loop"));
        camera = new CameraCtrl(new LevelData(), figures);
    }

    protected override void Draw()
    {
        // Distance walked divided by the radius gives radians. A full circle takes 2π * 7 / 1.95,
        // or about 22.6 seconds.
        float angle = (float)Clock.GameTime * Pace / Radius;
        var (sin, cos) = MathF.SinCos(angle);
        player.Transform.Position = new Vector3(cos, 0, sin) * Radius;
        figures.Player = player.Transform.Position;
        // The cast drops the fraction, so the angle jumps: after 13 seconds, 13 / 6 becomes 2 and
        // the target is 225 degrees.
        float turned = 45 + 90 * (int)(Clock.GameTime / SecondsBetweenTurns);
        if (camera.CameraTargetRotation != turned)
            camera.CameraTargetRotation = turned;
        camera.Update();
        // Comes after the camera's update, to use the rotation of this frame. The player walks
        // along the tangent, 90 degrees ahead of the angle on the circle.
        Face(float.RadiansToDegrees(angle) + 90 + camera.CurRotation);
    }

    /// <param name="degrees">Counterclockwise from the right.</param>
    void Face(float degrees)
    {
        ReadOnlySpan<ActorFaceEnum> sides =
        [
            ActorFaceEnum.FACING_RIGHT, ActorFaceEnum.FACING_UPRIGHT, ActorFaceEnum.FACING_UP, ActorFaceEnum.FACING_UPLEFT,
            ActorFaceEnum.FACING_LEFT, ActorFaceEnum.FACING_DOWNLEFT, ActorFaceEnum.FACING_DOWN, ActorFaceEnum.FACING_DOWNRIGHT,
        ];
        // Rounds to the nearest eighth: 100 degrees give 2, which is up, and 350 give 8, which
        // wraps around to 0, right. The remainder of a negative number is negative, so the degrees
        // must not round to an index below 0.
        var face = sides[(int)MathF.Round(degrees / 45) % sides.Length];
        if (player.PlayFace != face)
            player.UpdateFace((int)face);
    }

    sealed class Figures : UnitManager
    {
        public List<JAnimRender> All { get; } = [];

        public Vector3 Player { get; set; }

        public override Vector3? PlayerPosition => Player;

        public override void Face2Camera()
        {
            foreach (var figure in All)
                figure.Transform.EulerAngles = Camera.Main!.Transform.EulerAngles;
        }
    }
}
