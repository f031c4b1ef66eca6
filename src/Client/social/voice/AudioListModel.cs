namespace Game;

/// <summary>Who speaks in the player's voice room, and whom he doesn't want to hear there.</summary>
[ForScripts]
public sealed class AudioListModel : Singleton<AudioListModel>
{
    readonly HashSet<string> mForbiddedMembers = [];

    public static AudioListModel GetInstance() => Instance;

    /// <param name="isForbidden">He isn't heard any more.</param>
    /// <returns>0.</returns>
    public int ForbidMemberVoice(string userId, bool isForbidden)
    {
        var service = IXQFContext.GetInstance().GetAudioCtrl();
        if (isForbidden && mForbiddedMembers.Add(userId))
            service.AddAudioBlackList(userId);
        else if (!isForbidden && mForbiddedMembers.Remove(userId))
            service.RemoveAudioBlackList(userId);
        return 0;
    }

    public bool IsMemberVoiceForbidded(string userId) => mForbiddedMembers.Contains(userId);

    public string[] GetSpeakingMembers() => [.. ChatVoiceManager.Instance.speakingList];

    /// <summary>The player has left the room: in the next one he decides anew.</summary>
    internal void Clear()
    {
        foreach (string user in mForbiddedMembers.ToArray())
            ForbidMemberVoice(user, false);
    }
}
