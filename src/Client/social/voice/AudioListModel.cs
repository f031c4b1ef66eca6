namespace Game;

/// <summary>Who speaks in the player's voice room, and whom he doesn't want to hear there.</summary>
[ForScripts]
public sealed class AudioListModel : Singleton<AudioListModel>
{
    readonly HashSet<string> forbiddenMembers = [];

    public static AudioListModel GetInstance() => Instance;

    /// <param name="isForbidden">He isn't heard any more.</param>
    /// <returns>0.</returns>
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

    /// <summary>The player has left the room: in the next one he decides anew.</summary>
    internal void Clear()
    {
        foreach (string user in forbiddenMembers.ToArray())
            ForbidMemberVoice(user, false);
    }
}
