namespace Game;

/// <summary>A speech bubble above a unit.</summary>
/// <param name="duration">In seconds.</param>
[ForScripts]
public sealed record TalkInfo(int objid, string chat, float duration)
{
    /// <summary>The time to notice the bubble, added to the time for reading.</summary>
    const float SecondsToNotice = 2;

    public static float TimeFor(string text) => LanguageManager.Instance.CurTalkSpeed * text.Length + SecondsToNotice;
}
