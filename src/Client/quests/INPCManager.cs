namespace Game;

/// <summary>The characters that players can talk to.</summary>
public interface INPCManager
{
    void Initial();
}

/// <summary>Nobody.</summary>
sealed class NoNPCManager : INPCManager
{
    public void Initial() { }
}
