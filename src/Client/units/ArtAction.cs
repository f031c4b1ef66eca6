namespace PallixResource;

/// <summary>The actions of one object, by name.</summary>
public sealed class ArtAction
{
    readonly Dictionary<string, ArtActionItem> items = [];

    /// <exception cref="ArgumentException">There already is an action with that name.</exception>
    public void AddConfig(ResArtActionConfig row) => items.Add(row.ActionName, new ArtActionItem(row));

    public ArtActionItem? GetItem(string actionName) => items.GetValueOrDefault(actionName);
}

/// <summary>How an object shows an action.</summary>
public sealed class ArtActionItem(ResArtActionConfig config)
{
    public readonly string Des = config.Des;
    public readonly ResArtActionConfig Config = config;
}
