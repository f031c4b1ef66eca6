using Tovrin;

namespace Game;

/// <summary>The values of an enumeration that is walked often.</summary>
[ForScripts]
public static class EnumExtension
{
    static List<Com_Actions>? actions;

    public static List<Com_Actions> Com_Actions => actions ??= [.. Enum.GetValues<Com_Actions>().Order()];
}
