namespace Engine.Assets;

/// <summary>
/// An object that is being loaded. It is prepared in the background and finished on the main thread. Coroutines can wait for
/// it.
/// </summary>
public sealed class Loading<T> : IWait where T : class
{
    /// <summary>Creates a request for an object that is already loaded.</summary>
    public Loading(T ready)
    {
        Result = ready;
        Done = true;
    }

    /// <param name="prepare">Runs in the background. Returns null on failure, which it must log.</param>
    /// <param name="finish">Runs on the main thread with the prepared object.</param>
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
        Clock.Source.OnTaskStarted(loading);
    }

    public bool Done { get; private set; }

    /// <summary>Null if loading has failed. The reason is logged.</summary>
    public T? Result { get; private set; }
}
