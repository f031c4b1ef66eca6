namespace Game;

/// <summary>A part of the program that the core host starts, updates each frame and ends.</summary>
public interface IGCoreModule
{
    /// <summary>May come twice when the module is added while the host starts.</summary>
    void Initial();

    void Destroy();

    void Update();
}
