namespace Game;

/// <summary>A request whose callback gets the asset.</summary>
public sealed class ABTask<T> : LoadTask where T : class
{
    public Action<T?>? Callback { get; set; }

    protected override void InvokeCallback(object? asset) => Callback?.Invoke(asset as T);

    protected override void Forget() => Callback = null;
}

/// <summary>A request whose callback also gets a value from the caller.</summary>
public sealed class ABTask<T, T1> : LoadTask where T : class
{
    public Action<T?, T1>? Callback { get; set; }

    public T1 param1 { get; set; } = default!;

    protected override void InvokeCallback(object? asset) => Callback?.Invoke(asset as T, param1);

    protected override void Forget() => (Callback, param1) = (null, default!);
}

/// <summary>A request whose callback also gets two values from the caller.</summary>
public sealed class ABTask<T, T1, T2> : LoadTask where T : class
{
    public Action<T?, T1, T2>? Callback { get; set; }

    public T1 param1 { get; set; } = default!;

    public T2 param2 { get; set; } = default!;

    protected override void InvokeCallback(object? asset) => Callback?.Invoke(asset as T, param1, param2);

    protected override void Forget() => (Callback, param1, param2) = (null, default!, default!);
}

/// <summary>A request whose callback also gets three values from the caller.</summary>
public sealed class ABTask<T, T1, T2, T3> : LoadTask where T : class
{
    public Action<T?, T1, T2, T3>? Callback { get; set; }

    public T1 param1 { get; set; } = default!;

    public T2 param2 { get; set; } = default!;

    public T3 param3 { get; set; } = default!;

    protected override void InvokeCallback(object? asset) => Callback?.Invoke(asset as T, param1, param2, param3);

    protected override void Forget() => (Callback, param1, param2, param3) = (null, default!, default!, default!);
}
