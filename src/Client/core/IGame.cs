namespace Game;

/// <summary>The game as the core host sees it: called at start, each frame and at the end.</summary>
public abstract class IGame : Dispatcher
{
    /// <summary>Before the core modules are started.</summary>
    protected abstract void OnInitialBegin();

    /// <summary>After the core modules have started.</summary>
    protected abstract void OnInitialEnd();

    protected abstract void OnDestroy();

    protected abstract void OnUpdate();

    protected abstract void OnLateUpdate();

    internal void InitialBegin() => OnInitialBegin();

    internal void InitialEnd() => OnInitialEnd();

    internal void Destroy() => OnDestroy();

    internal void Update() => OnUpdate();

    internal void LateUpdate() => OnLateUpdate();
}
