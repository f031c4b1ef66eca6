namespace Game;

/// <summary>The places of the map that something happens at.</summary>
public interface ITriggerManager
{
    void Initial();

    void Update();

    /// <summary>The player is in a room: its triggers are those that count.</summary>
    void LoadTriggerData() { }
}

/// <summary>Nothing happens.</summary>
sealed class NoTriggerManager : ITriggerManager
{
    public void Initial() { }

    public void Update() { }
}
