namespace Game;

/// <summary>A config file with a list of rows.</summary>
public class ConfigBase<T> where T : class, IModel, new()
{
    [ProtoNumber(10000)]
    public List<T> ConfigList = [];

    public virtual T? SearchByOrderKey(int key) => ConfigList.Find(row => row.GetOrderKey() == key);

    /// <summary>Removes the first row with that key.</summary>
    public virtual void Delete(int key)
    {
        int index = ConfigList.FindIndex(row => row.GetOrderKey() == key);
        if (index >= 0)
            ConfigList.RemoveAt(index);
    }
}
