/*
 * Keeps the lists of buffs that the UI reads, fed by events for units and the player and by server
 * messages for buildings. The constructor subscribes the private handlers, which match buffs by
 * buffguid and keep their lists sorted. Handlers for the player's list also raise an event for
 * scripts after each change. Getters return the live lists, not copies.
 */
using Tovrin;

namespace Game;

/// <summary>The buffs that the UI shows: the player's own, those of other units, and those of buildings at home.</summary>
[ForScripts]
public sealed class UIBuffData
{
    /// <summary>
    /// Destroy empties the lists but leaves these subscriptions, so one instance serves level after
    /// level. A second instance would handle the same events too.
    /// </summary>
    public UIBuffData()
    {
        GameEvents.UIBuffAdd.Add(Add);
        GameEvents.UIBuffUpdate.Add(Update);
        GameEvents.UIBuffRemove.Add(Remove);
        GameEvents.UIBuffPlayerAdd.Add(AddPlayerBuff);
        GameEvents.UIBuffPlayerUpdate.Add(UpdatePlayerBuff);
        GameEvents.UIBuffPlayerRemove.Add(RemovePlayerBuff);
    }

    /// <summary>The buffs of each unit, by its id. All lists are sorted by priority.</summary>
    public Dictionary<uint, List<BuffUIData>> BuffData { get; } = [];

    public List<BuffUIData> PlayerAllBuffData { get; } = [];

    /// <summary>
    /// Not sorted: a kind keeps the place where it was first added.
    /// </summary>
    public List<HomeBuffUIData> homeAllBuffData { get; } = [];

    public List<BuffUIData> GetPlayerBuffs() => PlayerAllBuffData;

    public List<HomeBuffUIData> GetHomeBuffs() => homeAllBuffData;

    /// <summary>
    /// Null if the unit has no list. After its last buff is removed, the list stays and is empty.
    /// </summary>
    public List<BuffUIData>? GetUIBuffListByUnitID(uint objId) => BuffData.GetValueOrDefault(objId);

    /// <summary>
    /// Reads the entry for the player's unit in BuffData, not PlayerAllBuffData, which other events
    /// fill.
    /// </summary>
    public List<BuffUIData>? GetHostUIBuffList() =>
        GameApp.Instance.UnitManager.Self?.Data is { } player ? GetUIBuffListByUnitID(player.UserObjId) : null;

    public void DeleteUnit(uint objId) => BuffData.Remove(objId);

    /// <summary>Buildings of the same kind share one buff: the latest message counts.</summary>
    public void AddHomeBuff(Server_Building_Speedbuff message)
    {
        string? kind = HomeBuffUIData.GetPrefabNameById(message.BuildingId);
        var existing = homeAllBuffData.Find(buff => HomeBuffUIData.GetPrefabNameById(buff.Id) == kind);
        if (existing == null)
            homeAllBuffData.Add(existing = new HomeBuffUIData());
        existing.SetData(message);
    }

    /// <summary>Removes expired buffs.</summary>
    public void UpdateHomeBuff() => homeAllBuffData.RemoveAll(static buff => buff.CurrentTime <= 0);

    public HomeBuffUIData? GetHomeBuffById(uint objId) => homeAllBuffData.Find(buff => buff.ObjId == objId);

    /// <summary>Called when the player leaves the level.</summary>
    public void Destroy()
    {
        BuffData.Clear();
        PlayerAllBuffData.Clear();
        homeAllBuffData.Clear();
    }

    void Add(BuffUIData buff)
    {
        if (!BuffData.TryGetValue(buff.UserObjId, out var list))
            BuffData[buff.UserObjId] = list = [];
        list.Add(buff);
        Sort(list);
    }

    void Update(BuffUIData buff) => Refresh(GetUIBuffListByUnitID(buff.UserObjId), buff);

    void Remove(BuffUIData buff) => GetUIBuffListByUnitID(buff.UserObjId)?.RemoveAll(shown => shown.buffguid == buff.buffguid);

    void AddPlayerBuff(BuffUIData buff)
    {
        // A known buffguid leaves the stored buff as it is, but scripts are still notified.
        if (!PlayerAllBuffData.Exists(shown => shown.buffguid == buff.buffguid))
            PlayerAllBuffData.Add(buff);
        Sort(PlayerAllBuffData);
        GameEvents.LuaBuffPlayerAdd.Raise();
    }

    void UpdatePlayerBuff(BuffUIData buff)
    {
        Refresh(PlayerAllBuffData, buff);
        GameEvents.LuaBuffPlayerUpdate.Raise();
    }

    void RemovePlayerBuff(BuffUIData buff)
    {
        PlayerAllBuffData.RemoveAll(shown => shown.buffguid == buff.buffguid);
        GameEvents.LuaBuffPlayerRemove.Raise();
    }

    static void Refresh(List<BuffUIData>? list, BuffUIData buff)
    {
        // Copies into the stored object, so references to it stay valid. The priority isn't
        // touched, hence no new sort. An unknown buff or a missing list changes nothing.
        if (list?.Find(shown => shown.buffguid == buff.buffguid) is { } existing)
            (existing.EndTime, existing.buffStack) = (buff.EndTime, buff.buffStack);
    }

    /// <summary>
    /// Lowest priority first, with 0 for a buff without Config: 5, none, 2 becomes none, 2, 5.
    /// Equal priorities may change places, as List.Sort isn't stable.
    /// </summary>
    static void Sort(List<BuffUIData> list) =>
        list.Sort(static (a, b) => (a.Config?.EffectPriority ?? 0).CompareTo(b.Config?.EffectPriority ?? 0));
}
