namespace Game;

/// <summary>For scripts: keeps a unit turned to another one.</summary>
[ForScripts]
public sealed class FacetoComponent : BaseComponent
{
    UnitBase? currFaceActor;

    /// <summary>None when it is gone.</summary>
    public UnitBase? FaceActor
    {
        get => Game.UnitBase.IsDestroyed(currFaceActor) ? null : currFaceActor;
        set => currFaceActor = value;
    }

    public override void Update()
    {
        if (FaceActor?.Skin is { } seen)
        {
            UnitBase?.Face2TargetPos(seen.Position);
            return;
        }
        currFaceActor = null;
        Enable = false;
    }

    public override void poolRecycle()
    {
        base.poolRecycle();
        currFaceActor = null;
    }
}
