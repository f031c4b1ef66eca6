namespace Game;

/// <summary>For scripts: keeps a unit turned toward another one.</summary>
[ForScripts]
public sealed class FacetoComponent : BaseComponent
{
    UnitBase? currFaceActor;

    /// <summary>Null once the unit is gone.</summary>
    public UnitBase? FaceActor
    {
        get => Game.UnitBase.IsDestroyed(currFaceActor) ? null : currFaceActor;
        set => currFaceActor = value;
    }

    public override void Update()
    {
        if (FaceActor?.Skin is { } target)
        {
            UnitBase?.Face2TargetPos(target.Position);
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
