namespace Game;

/// <summary>An action in a local animation. It lasts from the end of the previous one.</summary>
/// <param name="end_time">In seconds since the start of the animation.</param>
/// <param name="sound_loop">Request the sound in each frame, not only once.</param>
public sealed record AnimTask(WORM_ACTION_NAME action, float end_time, bool sound_loop = false);

/// <summary>The animations that only this client shows. There is one: a worm carries the player to another level.</summary>
[ForScripts]
public enum LOCAL_ANIM
{
    SWITCH_SCENE,
}

/// <summary>Commands for running animations.</summary>
[ForScripts]
public enum COMMAND_ANIM
{
    NONE,
    ENTER_SCENE,
}

/// <summary>The actions of the worm that carries the player to another level.</summary>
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
