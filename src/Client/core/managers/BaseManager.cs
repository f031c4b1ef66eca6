namespace Game;

/// <summary>Base of the managers that the game owns: their marked methods hear messages for as long as they live.</summary>
public abstract class BaseManager
{
    protected BaseManager() => GUtility.Inject(this);

    public virtual void Destroy() => GUtility.UnInject(this);
}
