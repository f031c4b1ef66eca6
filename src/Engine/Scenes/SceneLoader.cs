using Engine.Assets;

namespace Engine.Scenes;

/// <summary>Scenes by name: one at a time is loaded and replaces the one before.</summary>
public static class SceneLoader
{
    static readonly Dictionary<string, Action> builders = [];
    static SceneLoad? waiting;
    static double loadedAt;

    /// <summary>Told after a scene was loaded, with its name.</summary>
    public static event Action<string>? Loaded;

    /// <summary>Begins to load what a scene consists of that nobody registered; null when it doesn't know the name.</summary>
    public static Func<string, Loading<object>?>? FindContent { get; set; }

    /// <summary>The name of the scene last loaded.</summary>
    public static string Current { get; private set; } = "";

    /// <summary>Seconds of game time since the scene was loaded.</summary>
    public static float TimeSinceLoad => (float)(Clock.GameTime - loadedAt);

    /// <param name="build">Makes the scene's objects.</param>
    public static void Register(string name, Action build) => builders[name] = build;

    /// <summary>
    /// Replaces the scene at the end of this frame, so that nobody is destroyed amid a call. Of several the last one
    /// counts.
    /// </summary>
    /// <param name="content">What it is made of, when that is still being loaded; the scene waits for it.</param>
    public static SceneLoad Load(string name, Loading<object>? content = null)
    {
        waiting?.End(succeeded: false);
        if (content == null && !builders.ContainsKey(name))
            content = FindContent?.Invoke(name);
        return waiting = new SceneLoad(name, content);
    }

    /// <summary>Whoever wanted the scene doesn't any more: if it isn't there yet, it doesn't come.</summary>
    public static void Cancel(SceneLoad load)
    {
        if (waiting != load)
            return;
        waiting = null;
        load.End(succeeded: false);
    }

    internal static void LoadWaiting()
    {
        if (waiting is not { } load || load.Content is { Done: false })
            return;
        waiting = null;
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
            Loaded?.Invoke(name);
            return true;
        }
        catch (Exception e)
        {
            Log.Error($"Loading the scene \"{name}\"", e);
            return false;
        }
    }
}

/// <summary>A scene on its way; a stepwise task can wait for it.</summary>
public sealed class SceneLoad : IWait
{
    internal SceneLoad(string name, Loading<object>? content) => (Name, Content) = (name, content);

    public string Name { get; }

    public bool Done { get; private set; }

    /// <summary>False while loading, and when the scene doesn't exist, couldn't be built or was overtaken by another.</summary>
    public bool Succeeded { get; private set; }

    internal Loading<object>? Content { get; }

    internal void End(bool succeeded) => (Done, Succeeded) = (true, succeeded);
}
