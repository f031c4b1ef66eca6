namespace Game;

/// <summary>What watches over all units each frame.</summary>
public interface IUnitUptMgr
{
    void OnUpdate();
}

/// <summary>Watches nobody.</summary>
sealed class NoUnitUptMgr : IUnitUptMgr
{
    public void OnUpdate() { }
}
