namespace Game;

/// <summary>The animations that a prefab plays on its own: a file that designers write.</summary>
public sealed record ScriptableAnimState(string startState, List<ScriptableAnimState.StateInfo> states)
{
    /// <param name="actions">Played one after the other.</param>
    public sealed record StateInfo(string stateName, List<AnimInfo> actions, List<NextState> nextStates);

    /// <param name="minLoopTime">The animation repeats for a random time from this to <paramref name="maxLoopTime"/>, in seconds.</param>
    /// <param name="stopBeforeComplete">Stop when the time is up, even in the middle of the animation.</param>
    public sealed record AnimInfo(string animName, float minLoopTime, float maxLoopTime, bool stopBeforeComplete);

    /// <param name="rate">The weight of this choice, relative to the others.</param>
    public sealed record NextState(string stateName, int rate);
}
