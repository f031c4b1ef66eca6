namespace Game;

/// <summary>For scripts and tools: JSON files with the figures of each unit and the animations of its actions.</summary>
[ForScripts]
public sealed record UnitAnimDataJson(UnitAnimData[] data);

/// <inheritdoc cref="UnitAnimDataJson"/>
[ForScripts]
public sealed record UnitAnimData(int id, UnitAnimDetail[] anims);

/// <param name="isSpine">1 if the figure has bones.</param>
[ForScripts]
public sealed record UnitAnimDetail(string module, int isSpine, string path);

/// <inheritdoc cref="UnitAnimDataJson"/>
[ForScripts]
public sealed record UnitActionDataJson(UnitActionData[] data);

/// <inheritdoc cref="UnitAnimDataJson"/>
[ForScripts]
public sealed record UnitActionData(int id, UnitActionDetail[] actions);

/// <inheritdoc cref="UnitAnimDataJson"/>
[ForScripts]
public sealed record UnitActionDetail(string module, string clipName)
{
    public UnitActionName action { get; set; }

    public UnitActionDirection direction { get; set; }
}

[ForScripts]
public enum UnitActionName
{
    None, Collect, Death, Eat, Ghost, Idle, Pick, Run, RunPre, RunPst, Sleep, SleepPre, SleepPst, Wakeup,
}

/// <summary>The side from which the unit is seen.</summary>
[ForScripts]
public enum UnitActionDirection
{
    None, Up, Down, Side, Back,
}
