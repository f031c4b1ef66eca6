using System.Numerics;

namespace Game;

/// <summary>For scripts that move a unit themselves: plays its running animation and footsteps.</summary>
[ForScripts]
public sealed class PosSyncCompoment : BaseComponent
{
    const string PathfindingComplete = "Pathfinding_Complete";

    Footsteps steps;

    public Role? Role => UnitBase as Role;

    /// <summary>Only scripts read this and <see cref="MoveDis"/>.</summary>
    public bool DisableFace2Direction { get; set; }

    public bool DisableRunAnim { get; set; }

    public Vector3 StartPosition { get; private set; }

    public Vector3 TargetPosition { get; private set; }

    public Vector3 MoveDis { get; private set; }

    /// <summary>Starts a movement. The script itself changes the unit's position.</summary>
    /// <param name="moveType">One of <see cref="MOVE_TYPE"/>.</param>
    public void Go(int moveType, Vector3 target, float angle, float speed)
    {
        DoRunAction();
        StartPosition = UnitBase?.Skin?.Position ?? Vector3.Zero;
        (TargetPosition, MoveDis) = (target, target - StartPosition);
        Enable = true;
    }

    public void DoRunAction()
    {
        if (!DisableRunAnim && UnitBase?.Data?.UserObjId == GameApp.Instance.UnitManager.UserObjId)
            UnitBase.DoRunAction();
    }

    public void StopMoving(bool immediately)
    {
        Enable = false;
        Reset();
        DispatchEvent(PathfindingComplete);
        StopMoveSound();
    }

    public void Reset() => DisableFace2Direction = DisableRunAnim = false;

    public override void Update() => PlayerSound();

    /// <summary>Plays the sound of a step when a foot touches the ground.</summary>
    public void PlayerSound()
    {
        if (UnitBase?.Skin is { } skin && steps.TouchesGround(skin))
            PlayMoveSound();
    }

    public void PlayMoveSound()
    {
        if (UnitBase?.Skin is { } skin)
            steps.Play(skin);
    }

    public void StopMoveSound() => steps.Stop(UnitBase?.Skin);
}
