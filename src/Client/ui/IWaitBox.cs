namespace Game;

/// <summary>A box over everything that keeps the player from doing anything while something must be waited for.</summary>
public interface IWaitBox
{
    void Open();

    void SetTitle(string title);

    void Close();
}
