using Engine.Assets;

namespace Engine.Scenes;

/// <summary>Loads scenes by name. Each scene replaces the previous one.</summary>
public static class SceneLoader
{
    static readonly Dictionary<string, Action> builders = [];
    static SceneLoad? pending;
    static double loadedAt;

    /// <summary>Starts loading a scene that isn't registered. Returns null if it doesn't exist.</summary>
    public static Func<string, Loading<object>?>? FindContent { get; set; }

    /// <summary>The name of the latest loaded scene.</summary>
    public static string Current { get; private set; } = "";

    /// <summary>The game time since the scene was loaded, in seconds.</summary>
    public static float TimeSinceLoad => (float)(Clock.GameTime - loadedAt);

    /// <param name="build">Creates the objects of the scene.</param>
    public static void Register(string name, Action build) => builders[name] = build;

    /// <summary>
    /// Replaces the scene at the end of the frame, so that no objects are destroyed while their methods are running. If this
    /// is called several times, only the last scene is loaded.
    /// </summary>
    /// <param name="content">The new scene's content, if it is still loading. The old scene stays until the content is there.</param>
    public static SceneLoad Load(string name, Loading<object>? content = null)
    {
        pending?.End(succeeded: false);
        if (content == null && !builders.ContainsKey(name))
            content = FindContent?.Invoke(name);
        return pending = new SceneLoad(name, content);
    }

    /// <summary>Cancels loading, if the scene isn't loaded yet.</summary>
    public static void Cancel(SceneLoad load)
    {
        if (pending != load)
            return;
        pending = null;
        load.End(succeeded: false);
    }

    internal static void LoadPending()
    {
        if (pending is not { } load || load.Content is { Done: false })
            return;
        pending = null;
        Action? build = load.Content?.Result is SceneContent content ? content.Build : builders.GetValueOrDefault(load.Name);
        load.End(Replace(load.Name, build));
    }

    static bool Replace(string name, Action? build)
    {
        if (build == null)
        {
            Log.Error($"There is no scene \"{name}\"");
            return false;
        }
        World.ClearScene();
        Current = name;
        loadedAt = Clock.GameTime;
        try
        {
            build();
            return true;
        }
        catch (Exception e)
        {
            Log.Error($"The scene \"{name}\" can't be loaded", e);
            return false;
        }
    }
}

/// <summary>A scene that is being loaded. Coroutines can wait for it.</summary>
public sealed class SceneLoad : IWait
{
    internal SceneLoad(string name, Loading<object>? content) => (Name, Content) = (name, content);

    public string Name { get; }

    public bool Done { get; private set; }

    /// <summary>False while loading, and if loading has failed or was cancelled.</summary>
    public bool Succeeded { get; private set; }

    internal Loading<object>? Content { get; }

    internal void End(bool succeeded) => (Done, Succeeded) = (true, succeeded);
}
