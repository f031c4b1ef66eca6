/*
 * Turns two unit properties, the price and the wanted item, into one event for windows. A property
 * change, a request to check the shop and the appearance of a unit all lead to the same method,
 * which reads both properties anew, so the trigger only decides whether a unit that sells nothing
 * is reported.
 */
namespace Game;

/// <summary>Notifies windows of merchants and their prices.</summary>
[ForScripts]
public sealed class RoguelikeShop : RoguelikeComponent
{
    static readonly ValueType[] shopProperties = [ValueType.PropRlshopPrice, ValueType.PropRlshopNpcNeedItem];

    public override void Initial()
    {
        base.Initial();
        foreach (var type in shopProperties)
            GameApp.Instance.AddOnePropChangeEventWithData(type, OnShopPopChanged, GameApp.AllUnits);
        GameEvents.Roguelike_Shop_Checkd.Add(OnCheckShop);
        GameEvents.UnitBaseCreated.Add(OnCreatureAppear);
    }

    public override void Destroy()
    {
        base.Destroy();
        foreach (var type in shopProperties)
            GameApp.Instance.RemoveOnePropChangeEvent(type, OnShopPopChanged, GameApp.AllUnits);
        GameEvents.Roguelike_Shop_Checkd.Remove(OnCheckShop);
        GameEvents.UnitBaseCreated.Remove(OnCreatureAppear);
    }

    public void OnShopPopChanged(GEvent e)
    {
        if (e.Data is PropData { OwnerUnitData: { } data })
            ShowPopInRoguelikeShop(data, changed: true);
    }

    void OnCheckShop()
    {
        // Units that sell nothing are reported too, with isremove set.
        foreach (var unit in GameApp.Instance.UnitManager.UnitLst)
        {
            if (unit.Data is { } data)
                ShowPopInRoguelikeShop(data, changed: true);
        }
    }

    void OnCreatureAppear(uint objId)
    {
        if (GameApp.Instance.UnitManager.GetUnitByObjId(objId)?.Data is { } data)
            ShowPopInRoguelikeShop(data, changed: false);
    }

    /// <param name="changed">False for new units: these are only reported if they sell something.</param>
    static void ShowPopInRoguelikeShop(UnitData data, bool changed)
    {
        int price = data.Prop[ValueType.PropRlshopPrice];
        string neededItem = data.Prop.GetPropString(ValueType.PropRlshopNpcNeedItem, "");
        // Either property is enough. Price 0 with no item raises an event with isremove set after
        // a change, but nothing for a new unit; price 50 with no item is reported in both cases.
        bool sells = price != 0 || neededItem != "";
        if (sells || changed)
            GameEvents.Roguelike_Shop_Changed.Raise(new RoguelikePopData(data.UserObjId, price, neededItem, isremove: !sells));
    }
}
