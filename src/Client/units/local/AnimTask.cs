namespace Game;

/// <summary>What a local animation does from the end of the entry before on.</summary>
/// <param name="end_time">Seconds since the animation's start.</param>
/// <param name="sound_loop">Its sound is asked for each frame instead of once.</param>
public sealed record AnimTask(WORM_ACTION_NAME action, float end_time, bool sound_loop = false);

/// <summary>The kinds of local animations.</summary>
[ForScripts]
public enum LOCAL_ANIM
{
    SWITCH_SCENE,
}

/// <summary>What running animations are told.</summary>
[ForScripts]
public enum COMMAND_ANIM
{
    NONE,
    ENTER_SCENE,
}

/// <summary>What the creature that carries the player does.</summary>
public enum WORM_ACTION_NAME
{
    APPEAR_BORN,
    MOVE2TARGET,
    ENTER,
    IDLE,
    CATCH,
    HIDE,
    POP,
}
