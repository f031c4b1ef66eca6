namespace Game;

/// <summary>Everything in the world that lives or stands, with the local player's own unit.</summary>
public interface IUnitManager
{
    bool PlayerIsThere { get; }

    /// <summary>The player's unit has its data and can be seen.</summary>
    bool PlayerIsComplete { get; }

    void Update();

    void LateUpdate();
}

/// <summary>An empty world.</summary>
sealed class NoUnitManager : IUnitManager
{
    public bool PlayerIsThere => false;

    public bool PlayerIsComplete => false;

    public void Update() { }

    public void LateUpdate() { }
}
