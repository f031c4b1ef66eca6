namespace Game;

/// <summary>The local player's unit plays the server's animations, then becomes idle.</summary>
[ForScripts]
public class HeroStateEmpty : ActorStateEmpty
{
    /// <summary>The unit doesn't become idle after these animations until the server sends another one.</summary>
    static readonly string[] noReturnToIdleAnims = ["dissipate", "death"];

    /// <summary>Moving interrupts the animation, unless the player is locked.</summary>
    public override void OnBInMove(bool bInMove)
    {
        if (Actor is { OperationLock: false, InForcedMove: false })
            base.OnBInMove(bInMove);
    }

    public override void PlayQueue()
    {
        if (EmptySEmptyStatustatus != StateEmptyStatus.PLAYING && AnimationStateQueue is [var head, ..])
        {
            if (head.Animname == "jump")
                Actor?.JumpHoleStart();
            else if (head.Animname == "jumpout")
                Actor?.JumpHoleComplete();
        }
        base.PlayQueue();
    }

    public override void OnAnimComplete(bool forceRemove)
    {
        bool stays = AnimationStateQueue is [{ Isloop: false } last] && noReturnToIdleAnims.Contains(last.Animname);
        if (AnimationStateQueue is [{ Animname: "dissipate" }, ..])
            Actor?.FaceSkin2Camera();
        base.OnAnimComplete(forceRemove);
        if (!stays && EmptySEmptyStatustatus == StateEmptyStatus.QUEUE_COMPLETE)
            OnIdleWithNoTag();
    }
}
