namespace Game;

/// <summary>Whether an author is editing or testing something in a tool. The game itself uses the defaults.</summary>
public static class EditorState
{
    /// <summary>Whether an authoring tool is open.</summary>
    public static bool IsEditor { get; set; }

    /// <summary>Whether the scene is running. Changes aren't saved then.</summary>
    public static bool IsPlaying { get; set; } = true;

    public static bool IsEditing => IsEditor && !IsPlaying;
}
