namespace Game;

/// <summary>Shows where a unit's name would be at a certain height ("The name is shown here"), with a line from the unit.</summary>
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
