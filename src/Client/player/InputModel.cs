using System.Numerics;
using Engine.Display;
using Engine.Ui;

namespace Game;

/// <summary>The keys A, D, W and S and the arrows are a move stick, too, unless a window has the keys.</summary>
[ForScripts]
public sealed class InputModel : IGCoreModule
{
    static readonly (Key Key, Vector3 Way)[] useKey =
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
    PlayerSelf? told;

    /// <summary>
    /// Who writes, loads or has to wait stands: the servers wouldn't hear of a walk. So does who reads a window that hides the world.
    /// </summary>
    static bool MayWalk => Stage.Instance.Focus == null && GRoot.Instance is { ModalWaiting: false, ModalLayer.Parent: null }
        && !GameApp.isSyncLoading;

    public void Initial() { }

    public void Destroy() { }

    /// <summary>Tells of the stick when it moves, and whoever comes while it is held.</summary>
    public void Update()
    {
        var stick = MayWalk ? ReadKeys() : Vector3.Zero;
        var player = GameApp.Instance.UnitManager.Self;
        if (stick == leftStick && (player == told || stick == Vector3.Zero))
            return;
        (leftStick, told) = (stick, player);
        GameEvents.LevelMsg_LeftStick.Raise(stick);
    }

    static Vector3 ReadKeys()
    {
        var stick = Vector3.Zero;
        foreach (var (key, way) in useKey)
        {
            // A short press may be over before a slow frame sees it.
            if (Keys.IsHeld(key) || Keys.WentDown(key))
                stick += way;
        }
        return stick == Vector3.Zero ? stick : Vector3.Normalize(stick);
    }
}
