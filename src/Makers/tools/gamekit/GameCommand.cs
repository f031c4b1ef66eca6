namespace Game;

/// <summary>The arguments of the command line.</summary>
public static class GameCommand
{
    /// <param name="bFlag">Set to true if there is an argument "flag". Otherwise, it isn't changed.</param>
    public static void GetParameters(ref bool bFlag) => bFlag |= Environment.GetCommandLineArgs().Contains("flag");
}
