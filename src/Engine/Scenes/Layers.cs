namespace Engine.Scenes;

/// <summary>Names for the 32 layers. Cameras use layers to select what they draw.</summary>
[ForScripts]
public static class Layers
{
    public const int Count = 32;

    /// <summary>For scene objects that are shown between the windows of the UI. Cameras ignore this layer by default.</summary>
    public const int UI = 31;

    static readonly string?[] names = new string?[Count];

    static Layers() => (names[0], names[UI]) = ("Default", "UI");

    public static void SetName(int layer, string name) => names[layer] = name;

    public static string Name(int layer) => names[layer] ?? "";

    /// <summary>Returns the layer with this name, or -1.</summary>
    public static int Find(string name) => Array.IndexOf(names, name);
}
