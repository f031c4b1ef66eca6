using System.Numerics;
using Engine;
using Tovrin;

namespace Game;

public partial class UnitManager
{
    /// <summary>So near to a place of resurrection a ghost can come back.</summary>
    const float ResurrectorRange = 3.2f;

    bool isNearResurrector;

    public virtual void Update()
    {
        JAnimRender.isSelfPosUpdate = false;

        // New ones have their first frame at once.
        for (int i = 0; i < UnitLst.Count; i++)
            Update(UnitLst[i]);
        UpdateWithOutLayer();
        if (cullingObjectCoverPlayer)
            CullingObjectCoverPlayer();
        LookForResurrector();
    }

    public void LateUpdate()
    {
        ClearDirty();
        UpdateDestroyedUnitLst();
    }

    public void ClearDirty()
    {
        foreach (var unit in UnitLst)
        {
            if (unit.Data != null)
                unit.Data.Prop.BDirty = false;
        }
    }

    /// <summary>One that fails doesn't keep the others from moving.</summary>
    static void Update(UnitBase unit)
    {
        try
        {
            unit.Update();
        }
        catch (Exception e)
        {
            Log.Error("UnitManager Exception:\n" + e);
        }
    }

    /// <summary>How far all are from the player, and where the camera sees them.</summary>
    void UpdateWithOutLayer()
    {
        foreach (var unit in UnitLst)
        {
            if (!unit.Alive)
                continue;
            unit.MakeCameraPosition();
            unit.MakeDistanceToPlayerSelf(Self);
        }
    }

    /// <summary>One that is gone, as with the level, is out of range.</summary>
    void LookForResurrector()
    {
        bool inRange = Self?.Skin is { } player
            && GameApp.Instance.InteractionManager.NearestActUnit(Com_Actions.Remoteresurrect)?.Skin is { } resurrector
            && Vector3.Distance(player.Position, resurrector.Position) < ResurrectorRange;
        if (inRange == isNearResurrector)
            return;
        isNearResurrector = inRange;
        (inRange ? GameEvents.Death_OnEnterReborn : GameEvents.Death_OnExitReborn).Raise();
    }
}
