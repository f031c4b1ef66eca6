namespace Engine.Assets;

/// <summary>Something being loaded: prepared on the pool, finished on the main thread. A stepwise task can yield it.</summary>
public sealed class Loading<T> : IWait where T : class
{
    public Loading(T ready)
    {
        Result = ready;
        Done = true;
    }

    /// <param name="prepare">Runs on the pool; null means that it failed and said so.</param>
    /// <param name="finish">Runs on the main thread with what was prepared.</param>
    public Loading(Func<T?> prepare, Func<T, T?> finish)
    {
        var loading = Task.Run(() =>
        {
            T? prepared = null;
            try
            {
                prepared = prepare();
            }
            catch (Exception e)
            {
                Log.Error("Loading failed", e);
            }
            MainThread.Post(() =>
            {
                Done = true;
                Result = prepared == null ? null : finish(prepared);
            });
        });
        MainThread.Awaited?.Invoke(loading);
    }

    public bool Done { get; private set; }

    /// <summary>Null when it could not be loaded; the log says why.</summary>
    public T? Result { get; private set; }
}
