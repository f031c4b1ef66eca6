namespace Game;

/// <summary>The speaking and muted members of the player's voice room.</summary>
[ForScripts]
public sealed class AudioListModel : Singleton<AudioListModel>
{
    readonly HashSet<string> forbiddenMembers = [];

    public static AudioListModel GetInstance() => Instance;

    /// <param name="isForbidden">Whether to mute the member.</param>
    /// <returns>Always 0.</returns>
    public int ForbidMemberVoice(string userId, bool isForbidden)
    {
        var service = IXQFContext.GetInstance().GetAudioCtrl();
        if (isForbidden && forbiddenMembers.Add(userId))
            service.AddAudioBlackList(userId);
        else if (!isForbidden && forbiddenMembers.Remove(userId))
            service.RemoveAudioBlackList(userId);
        return 0;
    }

    public bool IsMemberVoiceForbidded(string userId) => forbiddenMembers.Contains(userId);

    public string[] GetSpeakingMembers() => [.. ChatVoiceManager.Instance.speakingList];

    /// <summary>Clears the muted members when the player leaves the room.</summary>
    internal void Clear()
    {
        foreach (string user in forbiddenMembers.ToArray())
            ForbidMemberVoice(user, isForbidden: false);
    }
}
