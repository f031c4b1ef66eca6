using Engine;
using Engine.Audio;
using Engine.Scenes;

namespace Game;

public sealed partial class SoundManager
{
    /// <summary>
    /// By <see cref="SoundType"/>: the preference that stores the player's volume, its default in percent, and the volume group.
    /// </summary>
    static readonly (string Preference, int DefaultPercent, string Group)[] settings =
    [
        ("MusicVolume", 70, "vca:/set_bgm"), ("SpecialEffectsVolume", 90, "vca:/set_sfx"),
        ("EnvironmentVolume", 90, "vca:/set_ambience"),
    ];

    readonly Dictionary<string, VolumeGroup> volumeGroups = [];

    /// <summary>The keys of callers who have muted all sounds.</summary>
    readonly HashSet<string> muteKeys = [];
    readonly float[] playerVolumes = new float[settings.Length];

    /// <summary>When the preferences were last read.</summary>
    double lastReadTime = double.NegativeInfinity;

    // For scripts: whether a change of the volume is finished.
    public bool m_BgSoundFinished { get; set; } = true;

    public bool m_SoundEffectFinished { get; set; } = true;

    public bool m_VoiceFinished { get; set; } = true;

    public void GetGameSoundBankVCAs()
    {
        volumeGroups.Clear();
        foreach (var group in Banks.Groups)
            volumeGroups[group.Path] = group;
    }

    /// <summary>The player's volume, from 0 to 1. The preferences are read at most once a second.</summary>
    public float GetSoundVolume(SoundType soundType)
    {
        if (Clock.RealTime > lastReadTime + 1)
            ReadVolumes();
        return playerVolumes[(int)soundType];
    }

    /// <summary>Changes and saves the player's volume, from 0 to 1.</summary>
    public void SetSoundVolume(SoundType soundType, float volume)
    {
        Preferences.Set(settings[(int)soundType].Preference, Math.Clamp(volume, 0, 1) * 100);
        ReadVolumes();
        ChangeSoundVolume(soundType, GetSoundVolume(soundType));
    }

    public void ApplySavedVolumes()
    {
        StoreDefaultVolumes();
        ReadVolumes();
        foreach (var type in Enum.GetValues<SoundType>())
            ChangeSoundVolume(type, GetSoundVolume(type));
    }

    /// <summary>Changes the volume without saving it.</summary>
    public void ChangeSoundVolume(SoundType soundType, float volume)
    {
        if (volumeGroups.TryGetValue(settings[(int)soundType].Group, out var group))
            group.Volume = volume;
    }

    /// <summary>Sets the volume of a sound, and starts the sound if it isn't playing.</summary>
    /// <param name="tagName">The name by which a started loop can be stopped.</param>
    public void SetSoundVolume(SceneObject? owner, string eventName, float volume, string? tagName = null)
    {
        var sounds = GetEventInstanceLst(owner, eventName, createNew: true);
        if (sounds is { Count: 0 } && PlaySound(eventName, owner, 1) is { } started && tagName != null)
            started.userData = UnitSoundEmitter.LoopMark + tagName;
        sounds?.ForEach(sound => sound.SetSoundVolume(volume));
    }

    /// <summary>Mutes all sounds until <see cref="AllVolumeResume"/>. Starting a sound unmutes all sounds of its type.</summary>
    /// <returns>Whether this key had already muted them.</returns>
    public bool AllVolumeMute(string key)
    {
        foreach (var type in Enum.GetValues<SoundType>())
            ChangeSoundVolume(type, 0);
        return !muteKeys.Add(key);
    }

    /// <summary>The player may have changed the volumes in the meantime.</summary>
    public void AllVolumeResume(string key)
    {
        if (!muteKeys.Remove(key))
            return;
        foreach (var type in Enum.GetValues<SoundType>())
            ChangeSoundVolume(type, GetSoundVolume(type));
    }

    /// <summary>Mutes nothing, but reports to scripts that the change is finished.</summary>
    public void MuteBgSound(SceneObject? owner, bool mute) => m_BgSoundFinished = true;

    /// <summary>Mutes nothing, but reports to scripts that the change is finished.</summary>
    public void MuteSoundEffect(SceneObject? owner, bool mute) => m_SoundEffectFinished = true;

    /// <summary>Scripts read these preferences too, and a missing one would count as silence.</summary>
    static void StoreDefaultVolumes()
    {
        foreach (var (preference, defaultVolume, _) in settings)
        {
            if (!Preferences.Has(preference))
                Preferences.Set(preference, defaultVolume);
        }
    }

    void ReadVolumes()
    {
        for (int i = 0; i < settings.Length; i++)
            playerVolumes[i] = Preferences.GetFloat(settings[i].Preference) / 100;
        lastReadTime = Clock.RealTime;
    }
}
