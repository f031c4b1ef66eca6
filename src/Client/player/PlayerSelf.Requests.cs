using System.Numerics;
using Engine;
using Tovrin;

namespace Game;

/// <summary>Clicks on the world, and actions with items.</summary>
public partial class PlayerSelf
{
    /// <summary>How far from the player an item is dropped at most, if something is already at their feet.</summary>
    const float MaxDropDistance = 2;

    /// <summary>The distance from which the player builds, unless the tables define one.</summary>
    const float BuildDistance = 2;

    public void OnClickScreen(GEvent e)
    {
        if (e.Data is Vector2 point)
            GameApp.Instance.InteractionManager.ClickScene(WorldMapManager.ScreenToWorldPos(point));
    }

    /// <summary>Uses the dragged item on the unit under the mouse, or drops it if there is no unit.</summary>
    public void OnDragItemOnScene(GEvent e)
    {
        if (e.Data is not ClientLua_DragItemReqInfoMsg drag)
            return;
        var (id, position) = (drag.itemObjectId, WorldMapManager.ScreenToWorldPos(drag.targetScreenPos));
        DoWhenFree(() => UseDraggedItem(id, position));
    }

    /// <summary>Uses an item from the bag, if necessary on a unit that offers the action.</summary>
    /// <param name="amount">How many items of the stack are used; 0 for the usual number.</param>
    /// <param name="target">By default, the nearest unit.</param>
    public void DoBagAction(InventoryItem item, int action, int amount = 0, UnitBase? target = null)
    {
        if (!Alive || action == 0 || DBManager.Getinstance().GetResactionbutton(action) is not { } row)
            return;
        if (row.IsSelfAction())
            UseItem(item, (Com_Actions)action, target: null, (Com_Actions)action == Com_Actions.Drop ? DropPosition() : Vector3.Zero);
        else if ((target ?? GameApp.Instance.InteractionManager.NearestActUnit((Com_Actions)action)) is { Alive: true } unit)
        {
            // Items are pooled: later, this object may be another item.
            var command = CommandFor(item, (Com_Actions)action, unit, Vector3.Zero, amount);
            DoWhenFree(() => GameApp.Instance.InteractionManager.BagPathfinding(command));
        }
    }

    /// <summary>Uses one item from the bag on another.</summary>
    public void DoCanBeBagAction(int itemObjId, int beActionItemObjId, int action) => GNetUtil.SendNetMessage(
        new Client_Play_Action_Req
        {
            CondItemObjId = itemObjId, TargetObjId = beActionItemObjId, ActionType = (Com_Actions)action,
        },
        GGameTcpConnect.Name);

    public void OnStartPathfinding(GEvent e)
    {
        if (e.Data is not ClientLua_PathfindingReqInfoMsg request || OperationLock)
            return;
        GameApp.Instance.InteractionManager.Walk(new HeroPathfindingInfo(request.targetPos, request.ArriveRd));
    }

    public void OnGotoAndBuild(GEvent e)
    {
        if (e.Data is not ClientLua_PathfindingReqInfoMsg request || request is { itemObjId: 0, prefabName: not { Length: > 0 } })
            return;
        bool isFromBag = request.itemObjId != 0;
        var building = new BuildCmdInfo(
            request.targetPos, isFromBag ? null : request.prefabName, (uint)request.itemObjId, request.Direction);
        GameApp.Instance.InteractionManager.BuildPathfinding(
            new NetActionCmdInfo(isFromBag ? InteractionType.BuildInstance : InteractionType.Build, BuildInfo: building), BuildDistance);
    }

    void UseDraggedItem(int itemId, Vector3 position)
    {
        var item = GameApp.Instance.GameData.Self.BagData.GetInventoryItem(itemId);
        var units = GameApp.Instance.UnitManager;

        // A unit that offers actions can be behind what it carries, which offers none.
        var target = units.GetSeen(position, static unit => unit.Data!.actions.Count > 0) ?? units.GetSeen(position);
        var action = target == null ? Com_Actions.Drop : (Com_Actions)(item?.Actions.GetDymaticActionLst()
            .Find(action => target.Data!.CanAction((Com_Actions)action)) ?? 0);
        if (item == null || action == Com_Actions.Invalid)
        {
            ClientLua_PathfindingMsg.SendEndMsg(bSuccess: false);
            return;
        }
        UseItem(item, action, target, target == null ? position : Vector3.Zero);
    }

    static void UseItem(InventoryItem item, Com_Actions action, UnitBase? target, Vector3 position) =>
        GameApp.Instance.InteractionManager.BagPathfinding(CommandFor(item, action, target, position));

    static NetActionCmdInfo CommandFor(InventoryItem item, Com_Actions action, UnitBase? target, Vector3 position, int amount = 0) => new(
        TargetUnit: target?.Data?.UserObjId ?? 0, ConditionItem: item.ItemObjId, ItemPrefab: item.Prefab, Action: action,
        BtnState: BtnState.Click, DropPos: position, Amount: amount);

    /// <summary>Where an item is dropped: at the player's feet, or beside them if something is there.</summary>
    Vector3 DropPosition()
    {
        var position = Skin!.Position;
        if (GameApp.Instance.UnitManager.getTouchedObjectByPosition(position) == null)
            return position;
        var (sin, cos) = MathF.SinCos(Dice.Range(0, MathF.Tau));
        return position + new Vector3(cos, 0, sin) * (MaxDropDistance * Dice.Value);
    }

    /// <summary>Ignores the stick until the player pushes it anew.</summary>
    internal void LetGoOfStick()
    {
        if (!KeepMoveBtnTouched)
            return;
        (KeepMoveBtnTouched, ignoresStick) = (false, true);
        if (State.CurState is HeroStateRunWithNoTag)
            State.OnIdleWithNoTag();
    }

    /// <summary>Stops the player before an action is sent to the server.</summary>
    internal void StandToAct()
    {
        if (!Alive)
            return;
        SetTimeOutOperationLock(TIMEOUT_OPEARATION_LOCK_INTERVAL);
        SendSyncPosition(Skin.Position, beIdle: true);
        SetMoveDir2JoystickDir();
    }
}
