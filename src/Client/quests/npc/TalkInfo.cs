namespace Game;

/// <summary>What somebody says, for the bubble over his head.</summary>
/// <param name="duration">Seconds.</param>
[ForScripts]
public sealed record TalkInfo(int objid, string chat, float duration)
{
    /// <summary>Besides reading there is time to look up.</summary>
    const float SecondsToLookUp = 2;

    /// <summary>How long it takes to read a text.</summary>
    public static float TimeFor(string text) => LanguageManager.Instance.CurTalkSpeed * text.Length + SecondsToLookUp;
}
