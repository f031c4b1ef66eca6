using System.Numerics;
using Engine;
using Tovrin;

namespace Game;

public partial class UnitManager
{
    /// <summary>The distance from a resurrection point at which ghosts can come back to life.</summary>
    const float ResurrectorRange = 3.2f;

    bool isNearResurrector;

    public virtual void Update()
    {
        JAnimRender.isSelfPosUpdate = false;

        // The list can grow meanwhile: new units get their first update at once.
        for (int i = 0; i < UnitLst.Count; i++)
            Update(UnitLst[i]);
        UpdateWithOutLayer();
        if (cullingObjectCoverPlayer)
            CullingObjectCoverPlayer();
        UpdateResurrectorRange();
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

    /// <summary>A unit that fails doesn't stop the others.</summary>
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

    /// <summary>Updates each unit's distance to the player and its position as seen from the camera.</summary>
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

    /// <summary>Reports when the player enters or leaves the range of a resurrection point, or when the point disappears.</summary>
    void UpdateResurrectorRange()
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
