namespace Game;

/// <summary>Something that can be put back into its first state and used again.</summary>
public interface IReset
{
    void Reset();
}
