namespace Game;

/// <summary>How the platform names those through whom players come.</summary>
[NotReplaceable]
public static class OZRIChannel
{
    public const string Guest = "Guest";
    public const string Firebase = "Firebase";
}
