/*
 * Events that open a window and hold the queue until it is no longer showing, which Update checks
 * through EndRequire. Subclasses read the arguments in InitNode, and in StartAction open the
 * window before raising the event that carries its content. Some add another way to end or a
 * callback.
 */
namespace Game;

/// <summary>Shows a window until the player closes it.</summary>
public class EventNodeWindow(string window) : EventNodeBase
{
    public override void StartAction() => Open(window);

    /// <summary>
    /// Also true when there is no UI manager, so the event can't block the queue then.
    /// </summary>
    public override bool EndRequire() => !IsShowing(window);
}

/// <summary>Shows a guide window.</summary>
public sealed class EventNodeGuideWnd() : EventNodeWindow(UIWNDNAME.GuideWnd)
{
    object? guideData;

    public override bool InitNode(object?[] args)
    {
        if (args is not [var data])
            return false;
        (guideData, key) = (data, KeyOf(data));
        return true;
    }

    public override void StartAction()
    {
        base.StartAction();
        GameEvents.GuideShow.Raise(guideData);
    }
}

/// <summary>Shows an item that the player has received for the first time.</summary>
public sealed class EventNodeFirstGetItem() : EventNodeWindow(UIWNDNAME.FirstGetItemWnd)
{
    FirstGetItemStruct firstGetItemData;
    bool end;

    public override bool InitNode(object?[] args)
    {
        if (args is not [var id, var prefab, var icon, var name])
            return false;
        firstGetItemData = new FirstGetItemStruct(Integer(id), Text(prefab), Text(icon), Text(name));
        return true;
    }

    public override void StartAction()
    {
        // The window may still be open from the previous item, since that event can end without
        // closing it; then only the new data is sent.
        if (!IsShowing(UIWNDNAME.FirstGetItemWnd))
            base.StartAction();
        GameEvents.EventQueue_EndFirstGetItem.Add(OnEnd);
        GameEvents.EventQueue_NewFirstGetItem.Raise(firstGetItemData);
    }

    /// <summary>
    /// The end event lets the next item follow while the window stays open; closing the window ends
    /// it too.
    /// </summary>
    public override bool EndRequire() => end || base.EndRequire();

    public override void DestoryNode() => GameEvents.EventQueue_EndFirstGetItem.Remove(OnEnd);

    void OnEnd() => end = true;
}

/// <summary>An item that the player has got for the first time.</summary>
[ForScripts]
public readonly record struct FirstGetItemStruct(int id, string prefab, string iconname, string showname);

/// <summary>Shows a window, and sends it the content with an event that depends on the type.</summary>
public abstract class EventNodeContent(string window, Dictionary<string, string> events) : EventNodeWindow(window)
{
    string type = "";
    object? data;

    public override bool InitNode(object?[] args)
    {
        // Further arguments are allowed, because a subclass may read them: EventNodeGetItemTips
        // takes a callback as the third.
        if (args.Length < 2)
            return false;
        (type, data) = (Text(args[0]), args[1]);
        return true;
    }

    public override void StartAction()
    {
        base.StartAction();
        // With an unknown type the window still opens, but gets no content.
        if (events.TryGetValue(type, out string? name))
            GameApp.Instance.DispatchEvent(name, data);
    }
}

/// <summary>Shows received items.</summary>
public sealed class EventNodeGetItemTips() : EventNodeContent(UIWNDNAME.GetItemWnd, events)
{
    static readonly Dictionary<string, string> events = new()
    {
        ["reward"] = GameMessage.GameMsg_GetReward,
        ["shop"] = GameMessage.OnGetShopReward,
        ["common"] = GameMessage.OnGetCommonItemReward,
    };

    public override bool InitNode(object?[] args)
    {
        CallBack = args.Length > 2 ? Function(args[2]) : null;
        return base.InitNode(args);
    }

    public override void EndAction()
    {
        // Closing the window leads from Update straight to EndAction, not End, so the callback
        // must be called here. InvokeCallBack clears it first, so a repeated EndAction doesn't
        // call it again.
        InvokeCallBack();
        base.EndAction();
    }
}

/// <summary>
/// Opens the notification window and picks the message by type, for example "talent" sends
/// GameMsg_ShowTalent. It reads no callback and leaves the key empty, so equal notifications can
/// queue up.
/// </summary>
public sealed class EventNodeNotificationWnd() : EventNodeContent(UIWNDNAME.MessageNotificationWnd, events)
{
    static readonly Dictionary<string, string> events = new()
    {
        ["rich"] = GameMessage.GameMsg_ShowRich,
        ["shop"] = GameMessage.GameMsg_ShowShop,
        ["achivement"] = GameMessage.GameMsg_ShowAchivement,
        ["talent"] = GameMessage.GameMsg_ShowTalent,
        ["visitor"] = GameMessage.GameMsg_ShowHomeVisitor,
        ["unLock"] = GameMessage.GameMsg_ShowModuleUnLock,
    };
}
