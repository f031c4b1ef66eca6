namespace Game;

/// <summary>Events that wait for the game's next frame in the world; the last one pushed is raised first.</summary>
[ForScripts]
public sealed class MessagePool
{
    readonly Stack<(string Key, object? Data)> stack = new();

    public void Push(string key, object? data = null) => stack.Push((key, data));

    /// <summary>Events that a listener pushes meanwhile are raised too, before the older ones.</summary>
    public void Update()
    {
        while (stack.TryPop(out var item))
            GameApp.Instance.DispatchEvent(item.Key, item.Data);
    }
}
