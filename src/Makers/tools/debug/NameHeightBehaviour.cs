namespace Game;

/// <summary>Shows where the name of a unit would stand at some height above it, with a line up to there.</summary>
public sealed class NameHeightBehaviour() : UnitLabel("Unit名字显示于此", 16)
{
    public uint UnitObjId;
    public float Height;

    DebugLines lines = null!;

    protected override void OnWake()
    {
        base.OnWake();
        lines = Object.GetOrAdd<DebugLines>();
    }

    protected override void OnLateFrame()
    {
        if (Show(UnitObjId, Height) is var (unit, top))
            lines.Add(unit, top, red);
    }
}
