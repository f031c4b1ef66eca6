namespace Game;

/// <summary>The effects that are to be seen in the world.</summary>
public interface IEffectManager
{
    void Update();

    void Destroy();
}

/// <summary>No effects.</summary>
sealed class NoEffectManager : IEffectManager
{
    public void Update() { }

    public void Destroy() { }
}
