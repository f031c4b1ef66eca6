using Engine;
using Engine.Audio;
using Engine.Scenes;

namespace Game;

/// <summary>A sound that the <see cref="SoundManager"/> has started.</summary>
[ForScripts]
public sealed class SoundInf : ObjectPoolItem<SoundInf>
{
    /// <summary>A sound that has played for this many seconds is stopped, unless it is music.</summary>
    const float MaxSeconds = 10;

    PlaybackState state = PlaybackState.Starting;

    public bool bDestroy => poolDestroyed();

    /// <summary>The bank that contains the sound. It stays loaded at least as long as this object is in use.</summary>
    public SoundBank? soundBank { get; private set; }

    /// <summary>The name with which the sound was started.</summary>
    public string eventName { get; private set; } = "";

    public string pathName { get; private set; } = "";

    /// <summary>The playing sound. Null if no loaded bank contains it.</summary>
    public SoundInstance? eventInstance { get; private set; }

    public SceneObject? bindingObj { get; private set; }

    /// <summary>The volume in the player's settings for this type of sound when it started. No server is involved.</summary>
    public float serverVolume { get; private set; } = 1;

    public SoundType soundType { get; private set; } = SoundType.environment;

    public float soundPriority { get; private set; } = -1;

    /// <summary>Data of the caller. For loops that can be stopped by name, this is "loopSound:" and the name.</summary>
    public string userData { get; set; } = "";

    public int objid { get; set; }

    /// <summary>When the sound was started, in unscaled seconds.</summary>
    public float startTime { get; private set; }

    public static SoundInf Start(
        SoundBank? bank, string eventName, string pathName, SceneObject owner, float volume, SoundType soundType)
    {
        var sound = ObjectPool<SoundInf>.New();
        (sound.soundBank, sound.eventName, sound.pathName) = (bank, eventName, pathName);
        (sound.bindingObj, sound.serverVolume, sound.soundType) = (owner, volume, soundType);
        sound.startTime = (float)Clock.UnscaledTime;
        sound.Initial();
        sound.Start();
        return sound;
    }

    public static void Delete(SoundInf sound) => ObjectPool<SoundInf>.Delete(sound);

    public static int MakePriority(string eventName) => eventName switch
    {
        _ when eventName.Contains("epicfight") => 4,
        _ when eventName.Contains("danger") => 3,
        _ when eventName.Contains("music_work") => 1,
        _ when eventName.Contains(SoundEvent.WorldInDusk) || eventName.Contains(SoundEvent.WorldInDawn) => 2,
        _ => -1,
    };

    public void Initial() => soundPriority = MakePriority(eventName);

    /// <summary>Plays the sound at the position of its owner.</summary>
    public void Start()
    {
        eventInstance = Banks.Create(pathName);
        if (eventInstance == null)
            Log.Error($"No loaded bank has the sound {pathName}");
        else
            eventInstance.Place(bindingObj!.Transform);
        Play();
    }

    /// <summary>A stopped sound stays stopped until it is replayed.</summary>
    public PlaybackState State()
    {
        if (state != PlaybackState.Stopped)
            state = eventInstance?.State ?? PlaybackState.Stopped;
        return state;
    }

    /// <summary>Whether the sound is over. Stops it if it has played for too long, or if its owner is gone.</summary>
    public bool CanBDelete()
    {
        if (bindingObj is not { Alive: true })
        {
            Stop(StopMode.AllowFadeout);
            return true;
        }
        if (soundType != SoundType.musicBGM && Clock.UnscaledTime - startTime > MaxSeconds)
        {
            Stop(StopMode.Immediate);
            return true;
        }
        return State() == PlaybackState.Stopped;
    }

    public void RePlay()
    {
        if (State() != PlaybackState.Playing)
            Play();
    }

    public void Stop(StopMode mode)
    {
        if (State() != PlaybackState.Stopped)
            eventInstance?.Stop(mode);
    }

    public void SetParameterByName(string name, float value) => eventInstance?.SetParameter(name, value);

    public void SetSoundVolume(float volume)
    {
        if (eventInstance != null)
            eventInstance.Volume = volume;
    }

    public override void poolRecycle()
    {
        base.poolRecycle();
        eventInstance = null;
        (eventName, pathName, userData) = ("", "", "");
        (bindingObj, objid) = (null, 0);
        (serverVolume, soundType, soundPriority) = (1, SoundType.environment, -1);
        state = PlaybackState.Starting;
        SoundManager.Instance.UnloadBank(soundBank);
        soundBank = null;
    }

    void Play()
    {
        eventInstance?.Start();
        state = eventInstance?.State ?? PlaybackState.Stopped;
    }
}
