namespace Game;

/// <summary>Does nothing. Scripts may still use it.</summary>
[NotReplaceable]
public sealed class DeletePool : IGCoreModule
{
    public void Initial() { }

    public void Destroy() { }

    public void Update() { }
}
