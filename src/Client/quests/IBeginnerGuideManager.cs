namespace Game;

/// <summary>Leads new players by the hand.</summary>
public interface IBeginnerGuideManager
{
    void Init();

    void Update();

    /// <summary>The player is in a room; what he has learnt is known by now.</summary>
    void LoadGuideData() { }
}

/// <summary>No guide.</summary>
sealed class NoBeginnerGuideManager : IBeginnerGuideManager
{
    public void Init() { }

    public void Update() { }
}
