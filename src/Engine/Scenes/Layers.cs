namespace Engine.Scenes;

/// <summary>Names for the 32 layers by which cameras choose what they see.</summary>
[ForScripts]
public static class Layers
{
    public const int Count = 32;

    /// <summary>Of what stands among windows; cameras don't see it unless they are told to.</summary>
    public const int UI = 31;

    static readonly string?[] names = new string?[Count];

    static Layers() => (names[0], names[UI]) = ("Default", "UI");

    public static void SetName(int layer, string name) => names[layer] = name;

    public static string Name(int layer) => names[layer] ?? "";

    /// <summary>The layer's number, or -1 when none has that name.</summary>
    public static int Number(string name) => Array.IndexOf(names, name);
}
