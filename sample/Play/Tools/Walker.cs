using System.Numerics;
using Engine;
using Engine.Display;
using Engine.Scenes;
using Engine.Ui;
using Game;
using GKMap;
using Play.Scenes;

namespace Play.Tools;

/// <summary>Moves the player through a map with the arrow keys, except while a field has the focus.</summary>
sealed class Walker
{
    const float Pace = 8;

    static readonly (Key Key, Vector3 Way, ActorFaceEnum Face)[] ways =
    [
        (Key.Up, -Vector3.UnitZ, ActorFaceEnum.FACING_UP),
        (Key.Down, Vector3.UnitZ, ActorFaceEnum.FACING_DOWN),
        (Key.Left, Vector3.UnitX, ActorFaceEnum.FACING_LEFT),
        (Key.Right, -Vector3.UnitX, ActorFaceEnum.FACING_RIGHT),
    ];

    SceneObject? shown;
    JAnimRender figure = null!;
    string moving = "";

    /// <param name="player">The map sometimes creates a new one.</param>
    public void Update(SceneObject player, Func<Vector3, bool> canStand)
    {
        if (player != shown)
        {
            var body = new SceneObject("figure", player.Transform);
            body.Transform.LocalPosition = new Vector3(0, -GKMapMapBase.PERSON_INIT_OFFSET, 0);
            figure = FigureScene.Animate(body, "player", ActorFaceEnum.FACING_DOWN);
            (shown, moving) = (player, "idle_loop");
        }
        figure.Transform.EulerAngles = Camera.Main!.Transform.EulerAngles;
        string animation = "idle_loop";
        foreach (var (key, direction, face) in ways)
        {
            if (!Keys.IsHeld(key) || Stage.Instance.Focus is GTextInput)
                continue;
            animation = "run_loop";
            var next = player.Transform.Position + direction * Pace * Clock.FrameTime;
            if (canStand(next))
                player.Transform.Position = next;
            if (figure.PlayFace != face)
                figure.UpdateFace((int)face);
        }
        if (animation != moving)
            figure.Play(moving = animation, figure.PlayFace, isLoop: true);
    }
}
