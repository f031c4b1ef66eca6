using PallixResource;

namespace Game;

/// <summary>The actions that one thing shows, by their names.</summary>
public sealed class ArtAction
{
    readonly Dictionary<string, ArtActionItem> items = [];

    /// <exception cref="ArgumentException">It has an action of that name.</exception>
    public void AddConfig(ResArtActionConfig row) => items.Add(row.ActionName, new ArtActionItem(row));

    public ArtActionItem? GetItem(string actionName) => items.GetValueOrDefault(actionName);
}

/// <summary>How a thing shows an action.</summary>
public sealed class ArtActionItem(ResArtActionConfig config)
{
    public readonly string Des = config.Des;
    public readonly ResArtActionConfig Config = config;
}
