using Tovrin;

namespace Game;

/// <summary>How far a player has come in one career. For scripts, which alone use it.</summary>
[ForScripts]
public sealed class LevelUIntData
{
    public Career_type type;
    public uint level;
    public uint proficiency;
}
