namespace Game;

/// <summary>What a reconnect asks of the running game when the player comes back into it.</summary>
public interface IReconnectWorld
{
    /// <summary>The player's unit is there, and dead.</summary>
    bool PlayerIsGhost { get; }

    /// <summary>Reads the current map's fixed objects anew.</summary>
    void ReloadStaticObjects();

    /// <summary>Looks in the background whether newer content is to be had.</summary>
    void CheckLatestResources();
}

/// <summary>No world is entered.</summary>
public sealed class NoReconnectWorld : IReconnectWorld
{
    public bool PlayerIsGhost => false;

    public void ReloadStaticObjects() { }

    public void CheckLatestResources() { }
}
