using Game;

namespace ZERur;

/// <summary>
/// A machine in which several states run at once. Who enters and who leaves is only noted at first, and done at the start of
/// the next <see cref="Update"/>, so that a frame's order never depends on who asked.
/// </summary>
public class GKStateListMachineBase<T> where T : notnull
{
    readonly List<GKStateMachineStateBase<T>> states = [];
    readonly List<GKStateMachineStateBase<T>> currentState = [];
    readonly List<T> resetState = [];
    readonly List<NewStateStruct> currentAddingState = [];

    // In the order in which they asked; the flag says whether a state's Exit runs.
    readonly List<(T State, bool Normal)> currentRemovingState = [];
    GKStateMachineStateBase<T>? defaultState;
    GKStateMachineStateBase<T>? lastState;
    bool isActive = true;

    /// <param name="asDefault">It begins when nothing else runs, once.</param>
    public void AddState(GKStateMachineStateBase<T> state, bool asDefault)
    {
        states.Add(state);
        if (asDefault)
            lastState = defaultState = state;
    }

    public IReadOnlyList<GKStateMachineStateBase<T>> GetCurrentState() => currentState;

    /// <returns>Who left last; before anybody has, the one that it begins with.</returns>
    public GKStateMachineStateBase<T>? GetLastState() => lastState;

    /// <summary>Leaves one state for others, perhaps for none.</summary>
    public void GoToState(T fromStateId, IReadOnlyCollection<NewStateStruct>? targetStateIds)
    {
        GoToState(targetStateIds);
        LeaveState(fromStateId);
    }

    public void GoToState(IReadOnlyCollection<NewStateStruct>? targetStateIds) => currentAddingState.AddRange(targetStateIds ?? []);

    public void LeaveState(T stateId) => Leave(stateId, isActive);

    /// <summary>Ends the machine for good. Only the state that asked for it leaves in the normal way.</summary>
    public void StopAll(T stopStateId)
    {
        isActive = false;
        currentRemovingState.Clear();
        currentAddingState.Clear();
        foreach (var state in currentState)
            Leave(state.ID, state.ID.Equals(stopStateId));
    }

    /// <summary>Hands a reset on to the next states. Each state passes it on once, until the list is cleared.</summary>
    public void ResetState(T curStateId, IEnumerable<T> nextStateIds)
    {
        if (resetState.Contains(curStateId))
            return;
        resetState.Add(curStateId);
        foreach (var id in nextStateIds)
            _GetStateById(id)?.ResetAfterState();
    }

    public void ClearResetList() => resetState.Clear();

    public void Update()
    {
        if (states.Count == 0)
            return;
        if (currentState.Count == 0)
        {
            if (defaultState == null)
                return;
            currentAddingState.Add(new NewStateStruct(defaultState.ID, "", null));
            defaultState = null;
        }

        // Whoever hands over as soon as he enters adds to both, and what he asks for is done with the rest.
        for (int i = 0; i < currentAddingState.Count; i++)
            _AddCurrentState(currentAddingState[i].state, currentAddingState[i].parm, currentAddingState[i].value);
        currentAddingState.Clear();
        for (int i = 0; i < currentRemovingState.Count; i++)
            _RemoveCurrentState(currentRemovingState[i].State, currentRemovingState[i].Normal);
        currentRemovingState.Clear();
        if (!isActive)
            return;
        foreach (var state in currentState)
            state.Update();
    }

    GKStateMachineStateBase<T>? _GetStateById(T id) => states.Find(state => state.ID.Equals(id));

    void Leave(T stateId, bool normal)
    {
        if (!currentRemovingState.Exists(one => one.State.Equals(stateId)))
            currentRemovingState.Add((stateId, normal));
    }

    void _AddCurrentState(T stateId, string parm, object? val)
    {
        if (_GetStateById(stateId) is not { } state)
            return;
        state.Trigger(parm, val);
        if (currentState.Contains(state))
            return;
        currentState.Add(state);
        state.Enter();
    }

    void _RemoveCurrentState(T stateId, bool isNormal)
    {
        if (_GetStateById(stateId) is not { } state || !currentState.Contains(state))
            return;
        if (isNormal)
            state.Exit();
        lastState = state;
        currentState.Remove(state);
    }

    /// <summary>A state to enter.</summary>
    /// <param name="parm">The name of its parameter that gets the value; empty for none.</param>
    public readonly record struct NewStateStruct(T state, string parm, object? value);
}
