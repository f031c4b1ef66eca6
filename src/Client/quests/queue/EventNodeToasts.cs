/*
 * Two short events that hand their argument to scripts as a dispatched message and end without a
 * callback. The toast holds its turn for a fixed time, while the chat message is over at the next
 * Update.
 */
using Engine;

namespace Game;

/// <summary>Shows a toast: a text, or whatever the scripts that show toasts accept.</summary>
public sealed class EventNodeShowToast : EventNodeBase
{
    const double Seconds = 1.5;

    double end;
    object? data;

    public override bool InitNode(object?[] args)
    {
        if (args is not [var toast])
            return false;
        (key, data) = (KeyOf(toast), toast);
        // A text becomes the key, so the same toast isn't queued twice; a table gives an empty
        // key.
        return true;
    }

    public override void StartAction()
    {
        end = Clock.GameTime + Seconds;
        GameApp.Instance.DispatchEvent(GameMessage.GameMsg_ShowToast, data);
    }

    public override bool EndRequire() => Clock.GameTime >= end;
}

/// <summary>Shows a new chat message.</summary>
public sealed class EventNodeChatToast : EventNodeBase
{
    object? data;

    public override bool InitNode(object?[] args)
    {
        data = args.Length == 1 ? args[0] : null;
        return args.Length == 1;
    }

    public override void StartAction() => GameApp.Instance.DispatchEvent(GameMessage.LevelMsg_NewChatMessage, data);

    public override bool EndRequire() => true;
}
