using Tovrin;

namespace Game;

/// <summary>The player's progress in a career. Only scripts use it.</summary>
[ForScripts]
public sealed class LevelUIntData
{
    public Career_type type;
    public uint level;
    public uint proficiency;
}
