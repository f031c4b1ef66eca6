namespace Game;

/// <summary>States of which one is current, at most one of each type.</summary>
[NotReplaceable]
public class GStateMachine
{
    readonly List<GStateBase> states = [];

    public GStateBase? CurState { get; private set; }

    /// <summary>While set, the current state is not updated.</summary>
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

    /// <summary>The first state of that type, or of one derived from it.</summary>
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

    /// <summary>Leaves the current state and enters the new one, even if they are the same, unless the new one objects.</summary>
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
