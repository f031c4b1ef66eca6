using Hooks;

namespace Game;

/// <summary>Lets testers check from Lua whether scripts can read and change the fields of a class.</summary>
[ForScripts]
public sealed class TestXluas
{
    public static TestXluas Instance { get; } = new();

    public int X;
}

/// <summary>The unit that a tester is examining, shared between their scripts.</summary>
[ForScripts]
public sealed class DebugMgr
{
    public static DebugMgr Instance { get; } = new();

    public uint UnitObjID;
}
