using Engine;
using Engine.Audio;
using Engine.Scenes;

namespace Game;

/// <summary>Starts, stops and adjusts all sounds. Each sound is heard from the position of its owner.</summary>
[ForScripts]
public sealed partial class SoundManager : Singleton<SoundManager>
{
    const int MaxMusic = 4;
    const string PathStart = "event:";
    const string VoiceFolder = "new_QZ/character_vo/";

    /// <summary>Words in the names of a character's sounds, and the sounds of the chosen voice that replace them.</summary>
    static readonly (string Word, string Voice)[] voices =
    [
        ("hurt", "hurt"), ("death", "death"), ("yawn", "yawn"), ("talk_LP", "talk_ingame"), ("gost", "gost"), ("talk", "talk"),
    ];

    /// <summary>The started sounds, by the id of their owner and by their name.</summary>
    readonly Dictionary<int, Dictionary<string, List<SoundInf>>> playingSoundDict = [];
    readonly Dictionary<string, string> eventPathNames = [];

    public delegate void CallBack();

    /// <summary>Only used by scripts.</summary>
    public int Gm_TempSoundId { get; set; } = -1;

    /// <inheritdoc cref="GLogManager.BShowFMODLog"/>
    public static bool BShowFMODLog
    {
        get => GLogManager.BShowFMODLog;
        set => GLogManager.BShowFMODLog = value;
    }

    /// <summary>The owner of music and of sounds without an owner.</summary>
    public SceneObject? m_StageCamera { get; private set; }

    public void Init()
    {
        m_StageCamera = World.Find("Stage Camera");
        ApplySavedVolumes();
    }

    /// <summary>Sounds are heard from the position of this object.</summary>
    public void SetListenerObj(SceneObject listener) => listener.GetOrAdd<SoundListener>().Listen();

    /// <inheritdoc cref="SetListenerObj"/>
    public void SetListenerUnit(UnitBase unit)
    {
        if (unit.Skin?.SkinObj is { } ears)
            SetListenerObj(ears);
    }

    /// <summary>"HUD/health_up" and "/HUD/health_up" are "event:/HUD/health_up".</summary>
    public string getEventPathName(string eventName)
    {
        if (!eventPathNames.TryGetValue(eventName, out string? path))
        {
            path = eventName.StartsWith(PathStart) ? eventName
                : eventName.StartsWith('/') ? PathStart + eventName
                : PathStart + "/" + eventName;
            eventPathNames[eventName] = path;
        }
        return path;
    }

    /// <summary>Whether the chosen voice of a character replaces the sound.</summary>
    public bool IsRoleTalkSound(string eventName, out string voiceName)
    {
        voiceName = "";
        if (!eventName.Contains("halvek"))
            return false;
        foreach (var (word, voice) in voices)
        {
            if (!eventName.Contains(word))
                continue;
            voiceName = VoiceFolder + voice;
            return true;
        }
        return false;
    }

    /// <param name="parameter">Has no effect.</param>
    /// <returns>Null if the sound isn't played.</returns>
    public SoundInf? Play(
        SoundType soundType, SoundPlayType playType, string eventName, SceneObject? owner, float parameter)
    {
        if (owner is not { Alive: true } || !StopOldSound(soundType, playType, eventName, owner))
            return null;
        string originalName = eventName;
        eventName = NameForOwner(owner, originalName);
        string path = getEventPathName(eventName);
        if (!GameApp.Instance.SoundBankManager.EventsOfBank.TryGetValue(path, out string? bankName))
            return null;
        var bank = LoadSoundBank(bankName);
        float volume = GetSoundVolume(soundType);
        ChangeSoundVolume(soundType, volume);
        var sound = SoundInf.Start(bank, eventName, path, owner, volume, soundType);
        GetEventInstanceLst(owner, eventName, createNew: true)!.Add(sound);
        if (eventName != originalName && GameApp.Instance.GameData.mRoleSoundName is >= 1 and var voiceNumber)
            SetSoundParameter(owner, eventName, "vo_select", voiceNumber - 1);
        return sound;
    }

    public void PlaySfx(string eventName, SceneObject? owner = null) =>
        Play(SoundType.effect, SoundPlayType.mutual, eventName, owner ?? m_StageCamera, parameter: 0);

    public SoundInf? PlayBGM(string eventName) =>
        Play(SoundType.musicBGM, SoundPlayType.exclusion, eventName, m_StageCamera, parameter: 0);

    /// <param name="volume">Has no effect. Use <see cref="SetSoundVolume"/>.</param>
    public SoundInf? PlaySound(string eventName, SceneObject? owner, float volume) =>
        Play(SoundType.environment, SoundPlayType.mutual, eventName, owner, parameter: 0);

    /// <summary>Stops older sounds before a new one starts.</summary>
    /// <returns>False if the new sound must not start.</returns>
    public bool StopOldSound(SoundType soundType, SoundPlayType playType, string eventName, SceneObject? owner)
    {
        if (soundType == SoundType.musicBGM)
            return StopOldMusic(eventName);
        switch (playType)
        {
            case SoundPlayType.exclusion:
                StopSound(eventName, owner, StopMode.AllowFadeout);
                return owner is { Alive: true };
            case SoundPlayType.exclusionAll:
                Stop(AllSounds().Where(sound => sound.eventName == eventName), StopMode.AllowFadeout);
                return true;
            case SoundPlayType.hold:
                return owner is { Alive: true } && GetEventInstanceLst(owner, eventName, createNew: false) is not { Count: > 0 };
            case SoundPlayType.holdAll:
                return AllSounds().All(sound => sound.eventName != eventName);
            default:
                return true;
        }
    }

    /// <returns>Null if the owner is gone, or if there is no list and none was created.</returns>
    public List<SoundInf>? GetEventInstanceLst(SceneObject? owner, string eventName, bool createNew)
    {
        if (owner is not { Alive: true })
            return null;
        if (!playingSoundDict.TryGetValue(owner.Id, out var events))
            playingSoundDict[owner.Id] = events = [];
        eventName = NameForOwner(owner, eventName);
        if (!events.TryGetValue(eventName, out var sounds) && createNew)
            events[eventName] = sounds = [];
        return sounds;
    }

    public Dictionary<string, List<SoundInf>>? GetEventInstanceDic(SceneObject? owner) =>
        owner == null ? null : playingSoundDict.GetValueOrDefault(owner.Id);

    public void StopAllByType(SoundType soundType, StopMode mode) =>
        Stop(AllSounds().Where(sound => sound.soundType == soundType), mode);

    public void StopAllBGM(StopMode mode) => StopAllByType(SoundType.musicBGM, mode);

    public void StopAllSfx(StopMode mode) => StopAllByType(SoundType.effect, mode);

    public void StopSound(string eventName, SceneObject? owner, StopMode mode) =>
        Stop(GetEventInstanceLst(owner, eventName, createNew: false) ?? [], mode);

    public void StopBGM(string eventName, StopMode mode) => StopSound(eventName, m_StageCamera, mode);

    public void StopSfx(string eventName, StopMode mode) => StopSound(eventName, m_StageCamera, mode);

    public void StopGameObjectSound(SceneObject? owner, StopMode mode) =>
        Stop(GetEventInstanceDic(owner)?.Values.SelectMany(sounds => sounds) ?? [], mode);

    public void StopAll(SceneObject? owner, StopMode mode) => StopGameObjectSound(owner, mode);

    public void StopAllSounds(StopMode mode) => Stop(AllSounds(), mode);

    public void SetParameter(List<SoundInf>? sounds, string name, float value) =>
        sounds?.ForEach(sound => sound.SetParameterByName(name, value));

    public void SetSoundParameter(SceneObject? owner, string eventName, string name, float value) =>
        SetParameter(GetEventInstanceLst(owner, eventName, createNew: false), name, value);

    public void SetSFXParameter(string eventName, string name, float value) =>
        SetSoundParameter(m_StageCamera, eventName, name, value);

    public void SetBGMParameter(string eventName, string name, float value) =>
        SetSoundParameter(m_StageCamera, eventName, name, value);

    /// <summary>Also stops the sound if it has played for too long, as <see cref="SoundInf.CanBDelete"/> does.</summary>
    public bool BPlaying(SceneObject? owner, string eventName) =>
        GetEventInstanceLst(owner, eventName, createNew: false)?.Exists(sound => !sound.CanBDelete()) ?? false;

    /// <summary>Does nothing: the banks have no states.</summary>
    public void SetState(string group, string state) { }

    /// <summary>Does nothing: the banks have no switches.</summary>
    public void SetSwitch(string group, string state, SceneObject? owner) { }

    /// <summary>The name of a sound on its owner: the player's character uses the chosen voice.</summary>
    string NameForOwner(SceneObject owner, string eventName) =>
        IsRoleTalkSound(eventName, out string voiceName) && IsPlayer(owner) ? voiceName : eventName;

    /// <summary>Whether the owner of a sound is the object of the local player's unit, or a child of it.</summary>
    static bool IsPlayer(SceneObject owner) => GameApp.Instance.UnitManager.PlayerModel is { } model
        && (owner == model || owner.Transform.Parent == model.Transform);

    static void Stop(IEnumerable<SoundInf> sounds, StopMode mode)
    {
        foreach (var sound in sounds)
            sound.Stop(mode);
    }

    /// <summary>Stops only the same music. Callers stop other music themselves.</summary>
    bool StopOldMusic(string eventName)
    {
        int playing = 0;
        foreach (var sound in AllSounds())
        {
            if (sound.soundType == SoundType.musicBGM && sound.State() == PlaybackState.Playing)
                playing++;
            if (sound.eventName == eventName)
                sound.Stop(StopMode.AllowFadeout);
        }
        if (playing <= MaxMusic)
            return true;
        Log.Error("FMOD:BGM音轨大于4条了！请检查是否有泄露"); // "More than 4 pieces of music are playing! Check for leaks"
        return false;
    }

    IEnumerable<SoundInf> AllSounds() => playingSoundDict.Values.SelectMany(events => events.Values).SelectMany(sounds => sounds);
}
