using Tovrin;

namespace Game;

/// <summary>Caches the values of an enum that is often iterated.</summary>
[ForScripts]
public static class EnumExtension
{
    static List<Com_Actions>? actions;

    public static List<Com_Actions> Com_Actions => actions ??= [.. Enum.GetValues<Com_Actions>().Order()];
}
