using System.Numerics;
using Engine.Display;
using Engine.Ui;

namespace Game;

/// <summary>The keys WASD and the arrow keys work like the move stick, unless a window has the focus.</summary>
[ForScripts]
public sealed class InputModel : IGCoreModule
{
    /// <summary>The keys that move the player, and their directions.</summary>
    static readonly (Key Key, Vector3 Direction)[] useKey =
    [
        (Key.A, -Vector3.UnitX),
        (Key.D, Vector3.UnitX),
        (Key.W, Vector3.UnitZ),
        (Key.S, -Vector3.UnitZ),
        (Key.Left, -Vector3.UnitX),
        (Key.Right, Vector3.UnitX),
        (Key.Up, Vector3.UnitZ),
        (Key.Down, -Vector3.UnitZ),
    ];

    Vector3 leftStick;
    PlayerSelf? notifiedPlayer;

    /// <summary>
    /// False while the player types, waits, or sees a modal window. While a level loads, the servers wouldn't receive the movement.
    /// </summary>
    static bool CanWalk => Stage.Instance.Focus == null && GRoot.Instance is { ModalWaiting: false, ModalLayer.Parent: null }
        && !GameApp.isSyncLoading;

    public void Initial() { }

    public void Destroy() { }

    /// <summary>Reports each change of the stick, and repeats it to a player unit that appears while keys are held.</summary>
    public void Update()
    {
        var stick = CanWalk ? ReadKeys() : Vector3.Zero;
        var player = GameApp.Instance.UnitManager.Self;
        if (stick == leftStick && (player == notifiedPlayer || stick == Vector3.Zero))
            return;
        (leftStick, notifiedPlayer) = (stick, player);
        GameEvents.LevelMsg_LeftStick.Raise(stick);
    }

    static Vector3 ReadKeys()
    {
        var stick = Vector3.Zero;
        foreach (var (key, direction) in useKey)
        {
            // A short press may start and end within a slow frame.
            if (Keys.IsHeld(key) || Keys.WentDown(key))
                stick += direction;
        }
        return stick == Vector3.Zero ? stick : Vector3.Normalize(stick);
    }
}
