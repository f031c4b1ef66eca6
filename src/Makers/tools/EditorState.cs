namespace Game;

/// <summary>Whether makers work on something in a tool, or try it out. In the game itself neither is so.</summary>
public static class EditorState
{
    /// <summary>A tool is open.</summary>
    public static bool IsEditor { get; set; }

    /// <summary>The scene runs; what changes then isn't kept.</summary>
    public static bool IsPlaying { get; set; } = true;

    public static bool IsEditing => IsEditor && !IsPlaying;
}
