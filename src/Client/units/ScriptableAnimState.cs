namespace Game;

/// <summary>What a kind of thing plays by itself, as designers wrote it down.</summary>
public sealed record ScriptableAnimState(string startState, List<ScriptableAnimState.StateInfo> states)
{
    /// <param name="actions">Played one after the other.</param>
    public sealed record StateInfo(string stateName, List<AnimInfo> actions, List<NextState> nextStates);

    /// <param name="minLoopTime">Seconds for which it is repeated at least.</param>
    /// <param name="stopBeforeComplete">It ends with its time, wherever it is.</param>
    public sealed record AnimInfo(string animName, float minLoopTime, float maxLoopTime, bool stopBeforeComplete);

    /// <param name="rate">How often, compared with the others.</param>
    public sealed record NextState(string stateName, int rate);
}
