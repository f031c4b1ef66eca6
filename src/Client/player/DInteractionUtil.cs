/*
 * Turns a finished command of the player into a message for the server, or handles it on the
 * client. SendNetMsg is the main entry, which ActionWalk calls once a walk has ended: it drops
 * forbidden commands, informs listeners, then sends builds to SendBuildMsg and the others through
 * IsForWindows to RequestAction. The order matters, because listeners and the command's callback
 * also hear of commands that never reach the server.
 */
using System.Numerics;
using Tovrin;

namespace Game;

/// <summary>Sends the player's actions to the server, except those that only open a window.</summary>
[ForScripts]
public static class DInteractionUtil
{
    /// <summary>"That belongs to somebody else."</summary>
    const int NotYours = 5242523;

    /// <summary>"Somebody is sitting there already."</summary>
    const int SeatTaken = 5242030;

    /// <summary>
    /// Convert refills this one instance before each event, so a listener that keeps the reference
    /// sees the values of later actions.
    /// </summary>
    static readonly FUIActionInfo actionInfo = new();

    /// <summary>
    /// Null while there is no local unit, so callers use it with "?.".
    /// </summary>
    static PlayerSelf? Host => GameApp.Instance.UnitManager.Self;

    public static void SendNetMsg(NetActionCmdInfo command)
    {
        var manager = GameApp.Instance.InteractionManager;
        // Cleared even if one of the checks below then rejects the command.
        manager.DyingUnitID = 0;
        var target = GameApp.Instance.UnitManager.GetUnitByObjId(command.TargetUnit);
        if (command.Action == Com_Actions.Attack && manager.IsTeammate(target))
            return;
        // An empty or null BoundTo means that nobody owns the target. Without a local player the
        // name is null, which differs from any owner, so the command is rejected as well.
        if (target?.Data != null && target.BoundTo is { Length: > 0 } owner && owner != Host?.Data?.Name)
        {
            Host?.ShowTalk_ntf(NotYours);
            return;
        }

        // A double-click starts one conversation, not two.
        if (command.Action == Com_Actions.Npcaction && target?.Component?.GetComponent<NPCComponent>() is { talkState: true })
            return;
        GameEvents.BGuide_Msg_Compelete_SceneGuide.Raise(command);
        // Runs before the check for Invalid, so a command without an action can still do its work
        // in the callback. The target is null if the unit wasn't found.
        command.PathFindOverCall?.Invoke(target);
        if (command is { ActionType: InteractionType.Normal, Action: Com_Actions.Invalid })
            return;
        Host?.StandToAct();
        if (command.ActionType != InteractionType.Normal)
            SendBuildMsg(command);
        else if (!IsForWindows(command, target))
            RequestAction(command, target);
    }

    /// <summary>
    /// Sends nothing if the type is neither BuildInstance nor Build. The first names an existing
    /// instance by its id, the second a recipe.
    /// </summary>
    public static void SendBuildMsg(NetActionCmdInfo command)
    {
        var build = command.BuildInfo;
        // The cast cuts toward zero: 1.239 becomes 123, and -1.239 becomes -123.
        var position = Hundredths(build.BuildPos);
        if (command.ActionType == InteractionType.BuildInstance)
        {
            GNetUtil.SendNetMessage(new Client_Manufacture_Instance_Req
            {
                InstanceId = build.InstanceId, X = position.X, Y = position.Y, Z = position.Z, Direction = build.Direction,
            }, GGameTcpConnect.Name);
        }
        else if (command.ActionType == InteractionType.Build)
        {
            string recipe = build.RecipeName ?? "";
            GNetUtil.SendNetMessage(new Client_Manufacture_Req
            {
                RecipeName = recipe, X = position.X, Y = position.Y, Z = position.Z, Direction = build.Direction,
            }, GGameTcpConnect.Name);
            // Raised on sending, before the server has answered.
            GameEvents.GenerateItem_onBuildBegin.Raise(recipe);
        }
    }

    /// <summary>The button's state as a number of the protocol: 0 clicked, 1 pressed, 2 released.</summary>
    internal static int StateOf(BtnState state) => BtnState.Click - state;

    /// <summary>A position in the hundredths that messages use.</summary>
    internal static position32 Hundredths(Vector3 position) =>
        new() { X = (int)(position.X * 100), Y = (int)(position.Y * 100), Z = (int)(position.Z * 100) };

    /// <summary>Click actions also open their target, such as a chest.</summary>
    internal static void Send(Client_Play_Action_Req request)
    {
        // Replaces any flag that the caller has set; other actions keep theirs.
        if (ResactionbuttonExtension.FromCatch((int)request.ActionType).IsClickAction())
            request.Flag = action_common_flag.ContainerOpen;
        GNetUtil.SendNetMessage(request, GGameTcpConnect.Name);
    }

    /// <summary>Opens the window or shows the text that belongs to an action.</summary>
    /// <returns>True if the server must not receive the action.</returns>
    static bool IsForWindows(NetActionCmdInfo command, UnitBase? target)
    {
        if (command.Action == Com_Actions.Sleepin && target != null)
        {
            GameEvents.LevelMsg_OnSleepIn.Raise(target);
            return true;
        }
        // Without a matching row, only Bubbleshow is still kept from the server below.
        var row = DBManager.Getinstance().GetResaction_uiList().GetEntityByActionAndPrefabAndItemPrefab(
            (int)command.Action, target?.Data?.Prefab, command.ItemPrefab);
        // Opening a window doesn't hold the action back; only SendActionToNet decides that, so a
        // row can open a window, show a text and still let the action go out.
        if (row is { FUIWindowName.Length: > 0 })
        {
            actionInfo.Convert(command, row);
            GameEvents.UI_Custom_Action_Msg.Raise(actionInfo);
        }
        if (row is { TipMsgTxt: not 0 })
            Host?.ShowTalk_ntf(row.TipMsgTxt);

        // Despite its name, SendActionToNet = 1 means that the action isn't sent.
        if (row is { SendActionToNet: 1 })
            return true;
        if (command.Action != Com_Actions.Bubbleshow || target == null)
            return false;
        GameEvents.FUI_Buddle_Action_Msg.Raise((int)command.TargetUnit);
        return true;
    }

    static void RequestAction(NetActionCmdInfo command, UnitBase? target)
    {
        bool sits = command.Action == Com_Actions.Sitdown;
        if (sits)
        {
            // Null if the target or its component is missing. Then the request is dropped without
            // a text, while false also tells the player that the seat is taken.
            bool? isFree = target?.Component?.GetComponent<HomeInteractiveComponent>()?.CheckSitFree(command.SitIndex);
            if (isFree == false)
                Host?.ShowTalk_ntf(SeatTaken);
            if (isFree != true)
                return;
        }
        // Extra has two meanings: for sitting it is the seat counted from 1, so SitIndex 0 is sent
        // as 1; for other actions it is the amount.
        var request = new Client_Play_Action_Req
        {
            TargetObjId = (int)command.TargetUnit,
            CondItemObjId = command.ConditionItem,
            ActionType = command.Action,
            Pos = Hundredths(command.DropPos),
            ActionState = StateOf(command.BtnState),
            Extra = sits ? command.SitIndex + 1 : command.Amount,
        };
        GameEvents.GuideTriggerTypePrefab.Raise((int)command.TargetUnit);
        Send(request);
    }
}
