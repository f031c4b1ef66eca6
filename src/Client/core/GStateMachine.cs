namespace Game;

/// <summary>A state machine with at most one state of each type.</summary>
[NotReplaceable]
public class GStateMachine
{
    readonly List<GStateBase> states = [];

    public GStateBase? CurState { get; private set; }

    /// <summary>Whether updates of the current state are paused.</summary>
    public bool BSleeping { get; set; }

    public void AddState<T>(params object?[] args) where T : GStateBase, new()
    {
        if (GetState<T>() != null)
            return;
        var state = ObjectPool<T>.New();
        state.Parent = this;
        states.Add(state);
        state.MethodManager.CallFunc(nameof(GStateBase.Initial), args);
    }

    public T? GetState<T>() where T : GStateBase
    {
        foreach (var state in states)
        {
            if (state is T found)
                return found;
        }
        return null;
    }

    public virtual bool ChangeState<T>(params object?[] args) where T : GStateBase => ChangeState(GetState<T>(), args);

    /// <summary>
    /// Exits the current state and enters the new one, even if they are the same. <see cref="GStateBase.BSame"/> can prevent this.
    /// </summary>
    public virtual bool ChangeState(GStateBase? state, params object?[] args)
    {
        if (state == null)
            return false;
        if (state.BSame(CurState))
            return true;
        if (CurState != null)
        {
            CurState.State = GStateBase.StateE.sleep;
            CurState.Exit();
        }
        CurState = state;
        state.State = GStateBase.StateE.runing;
        state.MethodManager.CallFunc(nameof(GStateBase.Enter), args);
        return true;
    }

    public void Update()
    {
        if (!BSleeping)
            CurState?.Update();
    }

    public void Destroy()
    {
        foreach (var state in states)
        {
            state.Destroy();
            ObjectPool.Push(state);
        }
        states.Clear();
        CurState = null;
        BSleeping = false;
    }
}
