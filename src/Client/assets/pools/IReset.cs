namespace Game;

/// <summary>Can be reset to its initial state.</summary>
public interface IReset
{
    void Reset();
}
