using Engine;

namespace Game;

/// <summary>The base of states with an id.</summary>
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

    /// <summary>Called for each request to enter the state, even if it is already active.</summary>
    public abstract void Trigger(string parm, object? val);

    public abstract void Exit();

    /// <returns>Not used.</returns>
    public abstract STATE_ID_T Update();

    /// <summary>Resets this state and all that follow it.</summary>
    public abstract void ResetAfterState();
}
