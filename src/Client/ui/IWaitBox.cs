namespace Game;

/// <summary>A box that blocks all input while the player must wait.</summary>
public interface IWaitBox
{
    void Open();

    void SetTitle(string title);

    void Close();
}
