using Game;

namespace ZERur;

/// <summary>
/// A state machine in which several states can be active at once. Changes are collected until the next <see cref="Update"/>, so
/// states can request them while they run.
/// </summary>
public class GKStateListMachineBase<T> where T : notnull
{
    readonly List<GKStateMachineStateBase<T>> states = [];
    readonly List<GKStateMachineStateBase<T>> currentState = [];
    readonly List<T> resetState = [];
    readonly List<NewStateStruct> currentAddingState = [];

    // In the order of the requests. Exit is called only if Normal is true.
    readonly List<(T State, bool Normal)> currentRemovingState = [];
    GKStateMachineStateBase<T>? defaultState;
    GKStateMachineStateBase<T>? lastState;
    bool isActive = true;

    /// <param name="asDefault">Whether the machine starts with this state.</param>
    public void AddState(GKStateMachineStateBase<T> state, bool asDefault)
    {
        states.Add(state);
        if (asDefault)
            lastState = defaultState = state;
    }

    public IReadOnlyList<GKStateMachineStateBase<T>> GetCurrentState() => currentState;

    /// <returns>The last state that was left. Before that, the default state.</returns>
    public GKStateMachineStateBase<T>? GetLastState() => lastState;

    /// <summary>Leaves a state and enters others, if there are any.</summary>
    public void GoToState(T fromStateId, IReadOnlyCollection<NewStateStruct>? targetStateIds)
    {
        GoToState(targetStateIds);
        LeaveState(fromStateId);
    }

    public void GoToState(IReadOnlyCollection<NewStateStruct>? targetStateIds) => currentAddingState.AddRange(targetStateIds ?? []);

    public void LeaveState(T stateId) => Leave(stateId, isActive);

    /// <summary>Stops the machine forever. Exit is called only for the state that requested it.</summary>
    public void StopAll(T stopStateId)
    {
        isActive = false;
        currentRemovingState.Clear();
        currentAddingState.Clear();
        foreach (var state in currentState)
            Leave(state.ID, state.ID.Equals(stopStateId));
    }

    /// <summary>
    /// Resets the states that follow a state. Until <see cref="ClearResetList"/> is called, this happens only once for each state.
    /// Otherwise, loops in the graph would never end.
    /// </summary>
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
            currentAddingState.Add(new NewStateStruct(defaultState.ID, parm: "", value: null));
            defaultState = null;
        }

        // States can request changes while they are entered, so these lists can grow in the loops.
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
        if (!currentRemovingState.Exists(entry => entry.State.Equals(stateId)))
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

    /// <summary>A request to enter a state.</summary>
    /// <param name="parm">The name of the parameter that receives the value. Empty if there is none.</param>
    public readonly record struct NewStateStruct(T state, string parm, object? value);
}
