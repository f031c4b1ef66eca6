using Engine;
using Engine.Audio;
using Engine.Scenes;

namespace Game;

public sealed partial class SoundManager
{
    /// <summary>
    /// By <see cref="SoundType"/>: where the player's choice is kept, how loud it is before there is one, in hundredths, and
    /// what becomes louder.
    /// </summary>
    static readonly (string Preference, int Usual, string Group)[] settings =
    [
        ("MusicVolume", 70, "vca:/set_bgm"), ("SpecialEffectsVolume", 90, "vca:/set_sfx"),
        ("EnvironmentVolume", 90, "vca:/set_ambience"),
    ];

    readonly Dictionary<string, VolumeGroup> volumeGroups = [];

    /// <summary>What was muted, by the key of whoever did it: effects, environment, music.</summary>
    readonly Dictionary<string, float[]> mutedVolumes = [];
    readonly float[] playerVolumes = new float[settings.Length];

    /// <summary>Of the last look at the preferences; the first one may come within the program's first second.</summary>
    double lastLookAtVolumes = double.NegativeInfinity;

    /// <summary>For the scripts.</summary>
    public bool m_BgSoundFinished { get; set; } = true;

    /// <summary>For the scripts.</summary>
    public bool m_SoundEffectFinished { get; set; } = true;

    /// <summary>For the scripts.</summary>
    public bool m_VoiceFinished { get; set; } = true;

    public void GetGameSoundBankVCAs()
    {
        volumeGroups.Clear();
        foreach (var group in Banks.Groups)
            volumeGroups[group.Path] = group;
    }

    /// <summary>As the player has chosen it, from 0 to 1; looked up once a second at most.</summary>
    public float GetSoundVolume(SoundType soundType)
    {
        if (Clock.RealTime > lastLookAtVolumes + 1)
            ReadVolumes();
        return playerVolumes[(int)soundType];
    }

    /// <summary>The player's choice, from 0 to 1: heard at once, and kept for the next start.</summary>
    public void SetSoundVolume(SoundType soundType, float volume)
    {
        Preferences.Set(settings[(int)soundType].Preference, Math.Clamp(volume, 0, 1) * 100);
        ReadVolumes();
        ChangeSoundVolume(soundType, GetSoundVolume(soundType));
    }

    /// <summary>How loud it is for now, whatever the player has chosen.</summary>
    public void ChangeSoundVolume(SoundType soundType, float volume)
    {
        if (volumeGroups.TryGetValue(settings[(int)soundType].Group, out var group))
            group.Volume = volume;
    }

    /// <summary>Sets the volume of an event on its owner, and starts it as a world sound when it isn't there.</summary>
    /// <param name="tagName">A loop that is started is found again by this.</param>
    public void SetSoundVolume(SceneObject? owner, string eventName, float volume, string? tagName)
    {
        var sounds = GetEventInstanceLst(owner, eventName, createNew: true);
        if (sounds is { Count: 0 } && PlaySound(eventName, owner, 1) is { } started && tagName != null)
            started.userData = "loopSound:" + tagName;
        sounds?.ForEach(sound => sound.SetSoundVolume(volume));
    }

    /// <summary>Silences everything until <see cref="AllVolumeResume"/>, or until a sound of that type is started.</summary>
    /// <returns>Whether this key had done so before.</returns>
    public bool AllVolumeMute(string key)
    {
        bool known = mutedVolumes.ContainsKey(key);
        mutedVolumes[key] = [Mute(SoundType.effect), Mute(SoundType.environment), Mute(SoundType.musicBGM)];
        return known;
    }

    public void AllVolumeResume(string key)
    {
        if (!mutedVolumes.Remove(key, out float[]? volumes))
            return;
        ChangeSoundVolume(SoundType.effect, volumes[0]);
        ChangeSoundVolume(SoundType.environment, volumes[1]);
        ChangeSoundVolume(SoundType.musicBGM, volumes[2]);
    }

    /// <summary>Only tells the scripts that it is done.</summary>
    public void MuteBgSound(SceneObject? owner, bool mute) => m_BgSoundFinished = true;

    /// <summary>Only tells the scripts that it is done.</summary>
    public void MuteSoundEffect(SceneObject? owner, bool mute) => m_SoundEffectFinished = true;

    /// <summary>Scripts read them too, and take one that isn't there for silence.</summary>
    static void StoreUsualVolumes()
    {
        foreach (var (preference, usual, _) in settings)
        {
            if (!Preferences.Has(preference))
                Preferences.Set(preference, usual);
        }
    }

    void ReadVolumes()
    {
        for (int i = 0; i < settings.Length; i++)
            playerVolumes[i] = Preferences.GetFloat(settings[i].Preference) / 100;
        lastLookAtVolumes = Clock.RealTime;
    }

    float Mute(SoundType soundType)
    {
        float volume = GetSoundVolume(soundType);
        ChangeSoundVolume(soundType, 0);
        return volume;
    }
}
