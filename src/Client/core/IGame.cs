namespace Game;

/// <summary>The game as the core host sees it: called at start, each frame and at the end.</summary>
public abstract class IGame : Dispatcher
{
    /// <summary>Before the core modules are started.</summary>
    protected internal abstract void OnInitialBegin();

    /// <summary>After the core modules have started.</summary>
    protected internal abstract void OnInitialEnd();

    protected internal abstract void OnDestroy();

    protected internal abstract void OnUpdate();

    protected internal abstract void OnLateUpdate();
}
