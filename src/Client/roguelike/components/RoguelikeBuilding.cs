using Tovrin;

namespace Game;

/// <summary>When the player sends items home by mail, a worm picks up the mailbox.</summary>
[ForScripts]
public sealed class RoguelikeBuilding : RoguelikeComponent
{
    const string Box = "bitten_mailbox";
    const string Worm = "worm_delivery";
    const string Catch = "catch_mailbox";
    const int Rejected = 1;

    /// <summary>Several worms can be busy, each with its own mailbox.</summary>
    readonly List<Delivery> deliveries = [];

    static LevelManager? Level => GameApp.Instance.LevelManager as LevelManager;

    public override void Initial()
    {
        base.Initial();
        GNetManager.Instance.AddNetMsgReceiver((uint)ServerMessageID.ServerRoguelikeMail, OnRLMailSendRet);
    }

    public override void Destroy()
    {
        base.Destroy();
        GNetManager.Instance.RemoveNetMsgReceiver((uint)ServerMessageID.ServerRoguelikeMail, OnRLMailSendRet);
    }

    public void OnRLMailSendRet(GEvent e)
    {
        if (((Server_Roguelike_Mail)e.Data!).Ret != Rejected)
            Deliver();
    }

    /// <summary>Stops all deliveries when the player leaves the room.</summary>
    protected override void OnDoorEnter(IRogueLikeDoor door)
    {
        while (deliveries.Count > 0)
            End(deliveries[^1]);
    }

    void Deliver()
    {
        var units = GameApp.Instance.UnitManager;
        var box = units.GetUnitByObjName(Box);
        var position = box is { Alive: true } ? box.Skin.Position : default;
        if (UtilFunc.CreateLocalStructure(Worm, position with { X = position.X - 1 }) is not { Alive: true } unit)
            return;
        uint worm = unit.Data.UserObjId;
        var delivery = new Delivery(worm, box?.Data?.UserObjId ?? 0, (_, animation) => OnWormDeliveryDisappear(worm, animation));
        deliveries.Add(delivery);
        units.OnServerAnimStatePlay(new Server_AnimState_Play { ObjId = worm, Animname = Catch });
        unit.Skin.WexaAnimRender!.Complete += delivery.Watch;
    }

    void OnWormDeliveryDisappear(uint worm, string animation)
    {
        if (animation == Catch && deliveries.Find(delivery => delivery.Worm == worm) is { } delivery)
            End(delivery);
    }

    void End(Delivery delivery)
    {
        deliveries.Remove(delivery);
        if (GameApp.Instance.UnitManager.GetUnitByObjId(delivery.Worm) is { Skin.WexaAnimRender: { } renderer })
            renderer.Complete -= delivery.Watch;
        Level?.RemoveUnitById(delivery.Box);
        Level?.RemoveUnitById(delivery.Worm);
    }

    /// <param name="Box">The mailbox's id; 0 if there was no mailbox.</param>
    /// <param name="Watch">Called when one of the worm's animations ends.</param>
    sealed record Delivery(uint Worm, uint Box, Action<bool, string> Watch);
}
