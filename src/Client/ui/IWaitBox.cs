namespace Game;

/// <summary>A box over everything that keeps the player from doing anything while something must be waited for.</summary>
public interface IWaitBox
{
    void Open();

    void SetTitle(string title);

    void Close();
}

/// <summary>No box.</summary>
sealed class NoWaitBox : Singleton<NoWaitBox>, IWaitBox
{
    public void Open() { }

    public void SetTitle(string title) { }

    public void Close() { }
}
