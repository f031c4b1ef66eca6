namespace Game;

/// <summary>How many directions a figure can face.</summary>
[ForScripts]
public enum FACEING_MODEL
{
    FACING_MODEL_TWO,
    FACING_MODEL_FOUR,
    FACING_MODEL_SIX,
    FACING_MODEL_EIGHT,

    /// <summary>The figure always faces the camera.</summary>
    FACING_MODEL_NONE,
}
