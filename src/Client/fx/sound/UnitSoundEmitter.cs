using Engine.Audio;
using Engine.Scenes;

namespace Game;

/// <summary>The sounds of a unit. Loops have names by which the server can stop them.</summary>
public sealed class UnitSoundEmitter : ObjectPoolItem<UnitSoundEmitter>
{
    internal const string LoopMark = "loopSound:";

    public UnitBase? Parent { get; private set; }

    SceneObject? Model => Parent?.Skin?.SkinObj;

    public void Initial(UnitBase unit) => Parent = unit;

    /// <param name="volume">0 for the default.</param>
    public void PlaySound(string eventName, float volume)
    {
        SoundManager.Instance.PlaySound(eventName, Model, volume);
        if (volume > 0)
            SoundManager.Instance.SetSoundVolume(Model, eventName, volume, tagName: null);
    }

    /// <summary>Restarts the loop if it has ended or is fading out. A loop that is playing continues.</summary>
    public void PlayLoopSound(string? name, string eventName, float volume)
    {
        SoundInf? loop;
        if (SoundManager.Instance.GetEventInstanceLst(Model, eventName, createNew: false) is { } playing)
        {
            loop = playing.Find(static sound => sound.State() is PlaybackState.Stopped or PlaybackState.Stopping);
            loop?.RePlay();
        }
        else
        {
            loop = SoundManager.Instance.PlaySound(eventName, Model, volume);
        }

        // Without this, the server couldn't stop a loop that a story has played before.
        if (loop is { userData.Length: 0 })
            loop.userData = LoopMark + name;
    }

    public void SetParameter(string eventName, string parameter, float value) =>
        SoundManager.Instance.SetSoundParameter(Model, eventName, parameter, value);

    /// <param name="name">The name that the loop gets if it isn't playing yet.</param>
    public void SetVolume(string eventName, string? name, float volume) =>
        SoundManager.Instance.SetSoundVolume(Model, eventName, volume, name);

    /// <summary>Mutes the sound if it is playing.</summary>
    public void Silence(string eventName) => SoundManager.Instance
        .GetEventInstanceLst(Model, eventName, createNew: false)?.ForEach(static sound => sound.SetSoundVolume(0));

    public void KillLoopSound(string name)
    {
        if (SoundManager.Instance.GetEventInstanceDic(Model) is not { } sounds)
            return;
        foreach (var sound in sounds.Values.SelectMany(static playing => playing).ToArray())
        {
            if (sound.userData == LoopMark + name)
                sound.Stop(StopMode.AllowFadeout);
        }
    }

    public void KillAll() => SoundManager.Instance.StopAll(Model, StopMode.AllowFadeout);

    public override void poolRecycle()
    {
        base.poolRecycle();
        Parent = null;
    }
}
