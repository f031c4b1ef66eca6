namespace Game;

/// <summary>Keeps scene objects that were made from templates for their next use.</summary>
public interface IPrefabManager
{
    void Destroy();
}

/// <summary>Keeps nothing.</summary>
sealed class NoPrefabManager : IPrefabManager
{
    public void Destroy() { }
}
