using Game;

namespace ZERur;

/// <summary>
/// A machine in which several states run at once. Who enters and who leaves is only noted at first, and done at the start of
/// the next <see cref="Update"/>, so that a frame's order never depends on who asked.
/// </summary>
public class GKStateListMachineBase<T> where T : notnull
{
    readonly List<GKStateMachineStateBase<T>> _states = [];
    readonly List<GKStateMachineStateBase<T>> _currentState = [];
    readonly List<T> _resetState = [];
    readonly List<NewStateStruct> _currentAddingState = [];

    // In the order in which they asked; the flag says whether a state's Exit runs.
    readonly List<(T State, bool Normal)> _currentRemovingState = [];
    GKStateMachineStateBase<T>? _defaultState;
    GKStateMachineStateBase<T>? _lastState;
    bool _isActive = true;

    /// <param name="asDefault">It begins when nothing else runs, once.</param>
    public void AddState(GKStateMachineStateBase<T> state, bool asDefault)
    {
        _states.Add(state);
        if (asDefault)
            _lastState = _defaultState = state;
    }

    public IReadOnlyList<GKStateMachineStateBase<T>> GetCurrentState() => _currentState;

    /// <returns>Who left last; before anybody has, the one that it begins with.</returns>
    public GKStateMachineStateBase<T>? GetLastState() => _lastState;

    /// <summary>Leaves one state for others, perhaps for none.</summary>
    public void GoToState(T fromStateId, IReadOnlyCollection<NewStateStruct>? targetStateIds)
    {
        GoToState(targetStateIds);
        LeaveState(fromStateId);
    }

    public void GoToState(IReadOnlyCollection<NewStateStruct>? targetStateIds) => _currentAddingState.AddRange(targetStateIds ?? []);

    public void LeaveState(T stateId) => Leave(stateId, _isActive);

    /// <summary>Ends the machine for good. Only the state that asked for it leaves in the normal way.</summary>
    public void StopAll(T stopStateId)
    {
        _isActive = false;
        _currentRemovingState.Clear();
        _currentAddingState.Clear();
        foreach (var state in _currentState)
            Leave(state.ID, state.ID.Equals(stopStateId));
    }

    /// <summary>Hands a reset on to the next states. Each state passes it on once, until the list is cleared.</summary>
    public void ResetState(T curStateId, IEnumerable<T> nextStateIds)
    {
        if (_resetState.Contains(curStateId))
            return;
        _resetState.Add(curStateId);
        foreach (var id in nextStateIds)
            _GetStateById(id)?.ResetAfterState();
    }

    public void ClearResetList() => _resetState.Clear();

    public void Update()
    {
        if (_states.Count == 0)
            return;
        if (_currentState.Count == 0)
        {
            if (_defaultState == null)
                return;
            _currentAddingState.Add(new NewStateStruct(_defaultState.ID, "", null));
            _defaultState = null;
        }

        // Whoever hands over as soon as he enters adds to both, and what he asks for is done with the rest.
        for (int i = 0; i < _currentAddingState.Count; i++)
            _AddCurrentState(_currentAddingState[i].state, _currentAddingState[i].parm, _currentAddingState[i].value);
        _currentAddingState.Clear();
        for (int i = 0; i < _currentRemovingState.Count; i++)
            _RemoveCurrentState(_currentRemovingState[i].State, _currentRemovingState[i].Normal);
        _currentRemovingState.Clear();
        if (!_isActive)
            return;
        foreach (var state in _currentState)
            state.Update();
    }

    GKStateMachineStateBase<T>? _GetStateById(T id) => _states.Find(state => state.ID.Equals(id));

    void Leave(T stateId, bool normal)
    {
        if (!_currentRemovingState.Exists(one => one.State.Equals(stateId)))
            _currentRemovingState.Add((stateId, normal));
    }

    void _AddCurrentState(T stateId, string parm, object? val)
    {
        if (_GetStateById(stateId) is not { } state)
            return;
        state.Trigger(parm, val);
        if (_currentState.Contains(state))
            return;
        _currentState.Add(state);
        state.Enter();
    }

    void _RemoveCurrentState(T stateId, bool isNormal)
    {
        if (_GetStateById(stateId) is not { } state || !_currentState.Contains(state))
            return;
        if (isNormal)
            state.Exit();
        _lastState = state;
        _currentState.Remove(state);
    }

    /// <summary>A state to enter.</summary>
    /// <param name="parm">The name of its parameter that gets the value; empty for none.</param>
    public readonly record struct NewStateStruct(T state, string parm, object? value);
}
