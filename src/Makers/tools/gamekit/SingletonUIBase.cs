namespace Game;

/// <summary>A panel of which there is one, and which can be opened from anywhere.</summary>
public abstract class SingletonUIBase<T> : UIBase where T : SingletonUIBase<T>
{
    /// <summary>None before it is opened, nor after it has gone.</summary>
    public static T? instance => UIController.instance.Panels.OfType<T>().FirstOrDefault(panel => panel.Alive);

    /// <summary>It is only hidden when it closes.</summary>
    public static bool KeepInMemory { get; set; }

    public static bool active => instance is { Object.Active: true };

    public static T? Open() => Open(static () => UIController.instance.LoadPanel<T>());

    public static T? OpenDemo() => Open(static () => UIController.instance.LoadDemoPanel<T>());

    /// <inheritdoc cref="Close"/>
    public static T? Open(bool open) => open ? Open() : Close();

    /// <returns>None, always.</returns>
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
