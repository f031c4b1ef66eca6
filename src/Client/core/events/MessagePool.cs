namespace Game;

/// <summary>Events that are raised in the next frame, in reverse order.</summary>
[ForScripts]
public sealed class MessagePool
{
    readonly Stack<(string Key, object? Data)> stack = new();

    public void Push(string key, object? data = null) => stack.Push((key, data));

    /// <summary>Also raises events that listeners push meanwhile.</summary>
    public void Update()
    {
        while (stack.TryPop(out var item))
            GameApp.Instance.DispatchEvent(item.Key, item.Data);
    }
}
