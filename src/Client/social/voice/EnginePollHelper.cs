/*
 * Keeps the voice service running from a component on a persistent object. In each frame it passes
 * focus changes on as Pause or Resume and then polls, and because the service raises its events
 * inside Poll, their handlers run as part of the frame.
 */
using Engine;
using Engine.Display;
using Engine.Scenes;

namespace Game;

/// <summary>Runs the voice service in each frame, and pauses it while the game is in the background.</summary>
[ForScripts]
public sealed class EnginePollHelper : Component
{
    bool isMinimized;

    public static EnginePollHelper CreateEnginePollHelper()
    {
        var helper = new SceneObject(nameof(EnginePollHelper)) { Persistent = true }.Add<EnginePollHelper>();
        Log.Info($"CreateEnginePollHelper:{helper.Object.Id},{helper.Object.Name}");
        return helper;
    }

    public static bool DestroyEnginePollHelper(EnginePollHelper helper)
    {
        // A helper that is already gone counts as destroyed, and returning here keeps its object
        // from being touched again.
        if (!helper.Alive)
            return true;
        Log.Info($"DestroyEnginePollHelper:{helper.Object.Id},{helper.Object.Name}");
        helper.Object.Destroy();
        return true;
    }

    protected override void OnFrame()
    {
        var service = IXQFContext.GetInstance();
        foreach (var input in Screen.Events)
        {
            if (input.Kind == InputKind.FocusLost)
                service.Pause();
            else if (input.Kind == InputKind.FocusGained)
                service.Resume();
        }
        // Logs once per change, not in each frame. Minimizing doesn't pause the service by itself;
        // only the focus events above do.
        if (isMinimized != Screen.Window.Minimized)
        {
            isMinimized = !isMinimized;
            Log.Info($"The game is minimized: {isMinimized}");
        }
        service.Poll();
    }
}
