namespace Game;

/// <summary>A place in the host's orders that scripts and modules know; nothing is deleted late any more.</summary>
[NotReplaceable]
public sealed class DeletePool : IGCoreModule
{
    public void Initial() { }

    public void Destroy() { }

    public void Update() { }
}
