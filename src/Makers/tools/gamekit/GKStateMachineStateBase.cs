using Engine;

namespace Game;

/// <summary>A state with an id, whatever machine runs it.</summary>
public abstract class GKStateMachineStateBase<STATE_ID_T>(STATE_ID_T id)
{
    [Saved]
    STATE_ID_T _stateId = id;

    public STATE_ID_T ID
    {
        get => _stateId;
        private set => _stateId = value;
    }

    public abstract void Enter();

    /// <summary>Each time something leads to this state, also while it runs.</summary>
    public abstract void Trigger(string parm, object? val);

    public abstract void Exit();

    public abstract STATE_ID_T Update();

    public abstract void ResetAfterState();
}
