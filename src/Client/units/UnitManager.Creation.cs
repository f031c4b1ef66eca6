using Tovrin;

namespace Game;

public partial class UnitManager
{
    /// <summary>
    /// A new unit has its record and its skin. Whoever wants it to behave in a way of its own gives it a component now.
    /// </summary>
    public event Action<UnitBase, Common_Creature>? UnitMade;

    /// <summary>Units that were ever made.</summary>
    public static int CreateAllCount { get; set; }

    /// <summary>A unit from a record of the server, playing what that says.</summary>
    public T CreateUnit<T>(UnitData data, Common_Creature creature) where T : UnitBase, new()
    {
        var unit = Link<T>(data, creature);

        // A list of animations waits until the unit can be seen.
        if (creature.Animupdate is not { Playlist.Count: > 0 })
            SetAnimation(unit, creature.Animname, creature.AnimIsloop, creature.AnimPercent, creature.AnimSpeed);
        AddUnit(unit, data);
        return unit;
    }

    /// <summary>The same, playing what the caller says.</summary>
    public T CreateVUnit<T>(UnitData data, Common_Creature creature, string animation, bool loop, int percent, float speed)
        where T : UnitBase, new()
    {
        var unit = Link<T>(data, creature);
        SetAnimation(unit, animation, loop, percent, speed);
        AddUnit(unit, data);
        return unit;
    }

    /// <summary>A unit of the client's own, whose data the caller has filled.</summary>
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

    /// <summary>Gives a unit its parts.</summary>
    public void AddUnit(UnitBase unit, UnitData data)
    {
        unit.Initial(data);
        Map?.UnitChanged(unit);
    }

    internal void TellMade(UnitBase unit, Common_Creature data) => UnitMade?.Invoke(unit, data);

    /// <summary>Takes back a unit that could not be completed.</summary>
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

    /// <param name="speed">In hundredths; 0 is the usual one.</param>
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
