namespace Game;

/// <summary>Tells windows who sells something, and for how much.</summary>
[ForScripts]
public sealed class RoguelikeShop : RoguelikeComponent
{
    static readonly ValueType[] told = [ValueType.PropRlshopPrice, ValueType.PropRlshopNpcNeedItem];

    public override void Initial()
    {
        base.Initial();
        foreach (var type in told)
            GameApp.Instance.AddOnePropChangeEventWithData(type, OnShopPopChanged, 0);
        GameEvents.Roguelike_Shop_Checkd.Add(OnCheckShop);
        GameEvents.UnitBaseCreated.Add(OnCreatureAppear);
    }

    public override void Destroy()
    {
        base.Destroy();
        foreach (var type in told)
            GameApp.Instance.RemoveOnePropChangeEvent(type, OnShopPopChanged, 0);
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

    /// <param name="changed">False: he is new. Then there is nothing to tell of one who sells nothing.</param>
    static void ShowPopInRoguelikeShop(UnitData data, bool changed)
    {
        int price = data.Prop[ValueType.PropRlshopPrice];
        string wanted = data.Prop.GetPropString(ValueType.PropRlshopNpcNeedItem, "");
        bool sells = price != 0 || wanted != "";
        if (sells || changed)
            GameEvents.Roguelike_Shop_Changed.Raise(new RoguelikePopData(data.UserObjId, price, wanted, !sells));
    }
}
