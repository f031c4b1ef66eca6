namespace Game;

/// <summary>What a tool was started with.</summary>
public static class GameCommand
{
    /// <param name="bFlag">Set when the word "flag" stands on the command line; else it stays as it is.</param>
    public static void GetParameters(ref bool bFlag) => bFlag |= Environment.GetCommandLineArgs().Contains("flag");
}
