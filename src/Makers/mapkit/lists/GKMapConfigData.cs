using Game;

namespace GKMap;

/// <summary>The lists from which makers choose, by their names.</summary>
public static class GKMapConfigData
{
    /// <summary>The grounds that can be painted; their numbers are the game's own.</summary>
    public const string Ground = "GROUND";

    public const string Buff = "Buff";
    public const string BoxItem = "BoxItem";
    public const string Enviroment = "Enviroment";

    /// <summary>What can be said of rooms.</summary>
    public const string Tag = "Tag";

    public static readonly IReadOnlyDictionary<string, SelectableArray> configs = Load(
        new(Ground, typeof(Selectable)),
        new(Buff, typeof(SelectableBuff)),
        new(BoxItem, typeof(SelectableBoxItem)),
        new(Enviroment, typeof(SelectableEnviroment)),
        new(Tag, typeof(SelectableTag)));

    static OrderedDictionary<string, SelectableArray> Load(params SelectableArray[] lists)
    {
        var loaded = new OrderedDictionary<string, SelectableArray>();
        foreach (var list in lists)
        {
            list.LoadData();
            loaded.Add(list.fileName, list);
        }
        return loaded;
    }
}
