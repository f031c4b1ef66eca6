using Game;

namespace GKMap;

/// <summary>One entry of a list from which makers choose.</summary>
public class Selectable
{
    /// <summary>Its number in the list.</summary>
    public int index;

    /// <summary>By which whoever chose it remembers it.</summary>
    public string id = "";
}
