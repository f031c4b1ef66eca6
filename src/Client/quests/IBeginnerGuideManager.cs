namespace Game;

/// <summary>Leads new players by the hand.</summary>
public interface IBeginnerGuideManager
{
    void Init();

    void Update();
}

/// <summary>No guide.</summary>
sealed class NoBeginnerGuideManager : IBeginnerGuideManager
{
    public void Init() { }

    public void Update() { }
}
