namespace Game;

/// <summary>The base of the managers that the game owns. Their methods with a <see cref="GCoreBaseAttribute"/> stay registered until <see cref="Destroy"/>.</summary>
public abstract class BaseManager
{
    protected BaseManager() => GUtility.Inject(this);

    public virtual void Destroy() => GUtility.UnInject(this);
}
