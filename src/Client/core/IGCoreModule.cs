namespace Game;

/// <summary>A module that <see cref="GCore"/> initializes, updates each frame and destroys.</summary>
public interface IGCoreModule
{
    /// <summary>Can be called twice if the module is added during the start.</summary>
    void Initial();

    void Destroy();

    void Update();
}
