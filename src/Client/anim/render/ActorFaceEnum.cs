namespace Game;

/// <summary>The direction in which a figure looks.</summary>
[ForScripts]
public enum ActorFaceEnum
{
    FACING_RIGHT,
    FACING_UP,
    FACING_LEFT,
    FACING_DOWN,
    FACING_UPRIGHT,
    FACING_UPLEFT,
    FACING_DOWNRIGHT,
    FACING_DOWNLEFT,
    FACING_NONE,
    FACING_MAX,
    FACING_NUMBITS = 4,
}
