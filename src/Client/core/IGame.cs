namespace Game;

/// <summary>The callbacks through which <see cref="GCore"/> runs the game.</summary>
public abstract class IGame : Dispatcher
{
    /// <summary>Called before the core modules are initialized.</summary>
    protected internal abstract void OnInitialBegin();

    /// <summary>Called after the core modules are initialized.</summary>
    protected internal abstract void OnInitialEnd();

    protected internal abstract void OnDestroy();

    protected internal abstract void OnUpdate();

    protected internal abstract void OnLateUpdate();
}
