using System.Numerics;
using Engine;
using Engine.Display;
using Engine.Scenes;
using Engine.Ui;
using Game;
using GKMap;
using Play.Scenes;

namespace Play.Tools;

/// <summary>Moves the player through a map with the arrow keys, except while a text field has the focus.</summary>
sealed class Walker
{
    const float Pace = 8;

    /// <summary>The camera looks along the negative z axis, so the x axis points to the left.</summary>
    static readonly (Key Key, Vector3 Direction, ActorFaceEnum Face)[] directions =
    [
        (Key.Up, -Vector3.UnitZ, ActorFaceEnum.FACING_UP),
        (Key.Down, Vector3.UnitZ, ActorFaceEnum.FACING_DOWN),
        (Key.Left, Vector3.UnitX, ActorFaceEnum.FACING_LEFT),
        (Key.Right, -Vector3.UnitX, ActorFaceEnum.FACING_RIGHT),
    ];

    SceneObject? lastPlayer;
    JAnimRender figure = null!;
    string currentAnimation = "";

    /// <param name="player">The player's object. The map may replace it with a new one.</param>
    public void Update(SceneObject player, Func<Vector3, bool> canStand)
    {
        if (player != lastPlayer)
        {
            var body = new SceneObject("figure", player.Transform);
            body.Transform.LocalPosition = new Vector3(0, -GKMapMapBase.PERSON_INIT_OFFSET, 0);
            figure = FigureScene.Animate(body, "player", ActorFaceEnum.FACING_DOWN);
            (lastPlayer, currentAnimation) = (player, "idle_loop");
        }
        figure.Transform.EulerAngles = Camera.Main!.Transform.EulerAngles;
        string animation = "idle_loop";
        foreach (var (key, direction, face) in directions)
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
        if (animation != currentAnimation)
            figure.Play(currentAnimation = animation, figure.PlayFace, isLoop: true);
    }
}
