namespace Game;

/// <summary>
/// The base of the managers that the game owns. Methods with a <see cref="GCoreBaseAttribute"/>, such as event listeners, are
/// registered until <see cref="Destroy"/>.
/// </summary>
public abstract class BaseManager
{
    protected BaseManager() => GUtility.Inject(this);

    public virtual void Destroy() => GUtility.UnInject(this);
}
