namespace Game;

/// <summary>A destroyed unit can no longer be found, but it is only cleaned up at the end of the frame.</summary>
public partial class UnitManager
{
    const int DestroyedBeforeCollecting = 500;

    readonly List<UnitBase> destroyedUnits = [];

    /// <summary>How many units were destroyed since the last collection in <see cref="UseGC"/>.</summary>
    public static int DestroyCount { get; set; }

    /// <summary>How many units were destroyed in total.</summary>
    public static int DestroyAllCount { get; set; }

    public void DestroyById(uint objId) => Destroy(GetUnitByObjId(objId));

    public void DestroyByIdImmediately(uint objId) => DestroyImmediately(GetUnitByObjId(objId));

    public void Destroy(UnitBase? unit)
    {
        if (UnitBase.IsDestroyed(unit))
            return;
        GameApp.Instance.EffectManager.RemoveUnitEffect(unit);
        Enqueue(unit);
    }

    /// <summary>Also cleans up all units that were destroyed before.</summary>
    public void DestroyImmediately(UnitBase? unit)
    {
        if (UnitBase.IsDestroyed(unit))
            return;
        Enqueue(unit);
        UpdateDestroyedUnitLst();
    }

    public void UpdateDestroyedUnitLst()
    {
        // While a unit is cleaned up, it may destroy other units, which are added to the list.
        for (int i = 0; i < destroyedUnits.Count; i++)
        {
            if (!UnitBase.IsDestroyed(destroyedUnits[i]))
                destroyedUnits[i].Destroy();
        }
        destroyedUnits.Clear();
    }

    /// <summary>Destroys all units when the player leaves the level. The manager itself stays in use.</summary>
    public override void Destroy()
    {
        destroyedUnits.InsertRange(0, UnitLst);
        destroyedUnits.Reverse();
        UpdateDestroyedUnitLst();
        UnitLst.Clear();
        UnitDic.Clear();
        objActionDic.Clear();
        objectsCulled.Clear();
        objectsSkipCulling.Clear();
        Self = null;
        UserObjId = 0;
        ResetLocalUnitIDCount();
        SquaredUnits.SquaredUnitManager.Instance.OnSceneChanged();
    }

    /// <summary>Destroys all units except virtual ones and the player's own.</summary>
    public void DestroyExceptSelf()
    {
        for (int i = UnitLst.Count - 1; i >= 0; i--)
        {
            if (UnitLst[i].Data is { } data && data.UserObjId != UserObjId && data.Type != UnitType.VirtualUnit)
                Destroy(UnitLst[i]);
        }
        UpdateDestroyedUnitLst();
    }

    /// <summary>For scripts: frees memory on weak machines after many units were destroyed.</summary>
    public void UseGC()
    {
        if (DestroyCount < DestroyedBeforeCollecting)
            return;
        DestroyCount = 0;
        if (GameApp.Instance.FairyManager.mQuality == 0)
            GC.Collect();
    }

    void Enqueue(UnitBase unit)
    {
        Unregister(unit);
        Map?.UnitDestroyed(unit);
        destroyedUnits.Add(unit);
        DestroyCount++;
        DestroyAllCount++;
    }
}
