namespace Game;

/// <summary>A panel with a single instance, which can be opened from anywhere.</summary>
public abstract class SingletonUIBase<T> : UIBase where T : SingletonUIBase<T>
{
    /// <summary>Null while the panel is closed.</summary>
    public static T? instance => UIController.instance.Panels.OfType<T>().FirstOrDefault(panel => panel.Alive);

    /// <summary>Whether closing the panel only hides it.</summary>
    public static bool KeepInMemory { get; set; }

    public static bool active => instance is { Object.Active: true };

    public static T? Open() => Open(static () => UIController.instance.LoadPanel<T>());

    public static T? OpenDemo() => Open(static () => UIController.instance.LoadDemoPanel<T>());

    /// <inheritdoc cref="Close"/>
    public static T? Open(bool open) => open ? Open() : Close();

    /// <returns>Always null.</returns>
    public static T? Close()
    {
        if (!KeepInMemory)
            Release();
        else if (active)
        {
            instance!.Object.Active = false;
            instance.OnClose();
        }
        return null;
    }

    public static void Release() => instance?.DoClose();

    static T? Open(Func<T?> load)
    {
        if (instance is not { } hidden)
            return load();
        hidden.Object.Active = true;
        UIController.instance.AddUI(hidden);
        hidden.OnOpen();
        return hidden;
    }
}
