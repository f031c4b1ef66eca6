using Tovrin;

namespace Game;

public partial class UnitManager
{
    /// <summary>
    /// Raised when a new unit has its data and skin. Other parts of the game add their components to the unit here.
    /// </summary>
    public event Action<UnitBase, Common_Creature>? UnitMade;

    /// <summary>How many units were ever created.</summary>
    public static int CreateAllCount { get; set; }

    /// <summary>Creates a unit from a record of the server and plays the record's animation.</summary>
    public T CreateUnit<T>(UnitData data, Common_Creature creature) where T : UnitBase, new()
    {
        var unit = Link<T>(data, creature);

        // If the record has a list of animations instead, the unit plays them after its files have loaded.
        if (creature.Animupdate is not { Playlist.Count: > 0 })
            SetAnimation(unit, creature.Animname, creature.AnimIsloop, creature.AnimPercent, creature.AnimSpeed);
        AddUnit(unit, data);
        return unit;
    }

    /// <summary>Creates a unit from a record of the server, but with another animation.</summary>
    public T CreateVUnit<T>(UnitData data, Common_Creature creature, string animation, bool loop, int percent, float speed)
        where T : UnitBase, new()
    {
        var unit = Link<T>(data, creature);
        SetAnimation(unit, animation, loop, percent, speed);
        AddUnit(unit, data);
        return unit;
    }

    /// <summary>Creates a unit that the server doesn't know. The caller has filled in its data.</summary>
    public T CreateUnit<T>(UnitData data, string animation, bool loop, int percent, float speed) where T : UnitBase, new()
    {
        CreateAllCount++;
        var unit = new T();
        unit.SetDataLink(data);
        AddUnitLink(unit, data.UserObjId);
        SetAnimation(unit, animation, loop, percent, speed);
        AddUnit(unit, data);
        return unit;
    }

    public void AddUnit(UnitBase unit, UnitData data)
    {
        unit.Initial(data);
        Map?.UnitChanged(unit);
    }

    internal void RaiseUnitMade(UnitBase unit, Common_Creature data) => UnitMade?.Invoke(unit, data);

    /// <summary>Removes a unit that couldn't be completed.</summary>
    internal void Discard(UnitData data, uint objId)
    {
        if (UnitDic.GetValueOrDefault(objId) is not { } unit || unit.Data != data)
            return;
        UnitDic.Remove(objId);
        UnitLst.Remove(unit);
        Map?.UnitDestroyed(unit);
        if (unit == Self)
            (Self, UserObjId) = (null, 0);
        unit.Destroy();
    }

    T Link<T>(UnitData data, Common_Creature creature) where T : UnitBase, new()
    {
        CreateAllCount++;
        var unit = new T();
        unit.SetPlayerSelfLink(creature);
        unit.SetDataLink(data);
        AddUnitLink(unit, creature.UserObjId);
        data.SetCommonCreature(creature, bSendPropChangeMsg: false);
        return unit;
    }

    /// <param name="speed">In hundredths; 0 is the normal speed.</param>
    static void SetAnimation(UnitBase unit, string name, bool loop, int percent, float speed)
    {
        if (name.Length == 0)
            return;
        unit.DefaultAnimation = name;
        unit.AnimIsLoop = loop;
        unit.AnimPercent = percent;
        unit.AnimSpeed = speed == 0 ? 1 : speed / 100;
    }
}
