using Tovrin;

namespace Game;

/// <summary>What watches over all units each frame.</summary>
public interface IUnitUptMgr
{
    void OnUpdate();

    /// <summary>What can be done with a unit is about to change.</summary>
    void ActionsChange(uint objId, IList<Com_Actions> before, IList<Com_Actions> after) { }

    /// <summary>A unit has a bubble that fills by itself.</summary>
    void WatchBubble(uint objId) { }
}

/// <summary>Watches nobody.</summary>
sealed class NoUnitUptMgr : IUnitUptMgr
{
    public void OnUpdate() { }
}
