namespace Game;

/// <summary>A row of a config list.</summary>
public interface IModel
{
    int GetOrderKey();

    void SetOrderKey(int key);

    string GetComments();
}
