using Engine;
using Engine.Audio;

namespace Game;

public sealed partial class SoundManager
{
    /// <summary>Seconds of game time between two clean-ups.</summary>
    const float CleanUpPeriod = 5;

    /// <summary>Seconds of game time that a bank stays loaded after a sound, as the same one is often wanted again.</summary>
    const float BankRest = 120;

    /// <summary>Banks of sounds that are over.</summary>
    static readonly List<SoundBank> banksToUnload = [];

    double oldTime;

    /// <summary>The full paths of the loops that go on until somebody ends them.</summary>
    static List<string> LastingSounds => DBManager.Getinstance().GetRessound_whitenameList().soundLst;

    /// <summary>Every few seconds forgets what is over, and ends what has played for too long.</summary>
    public void Update()
    {
        if (Clock.GameTime - oldTime < CleanUpPeriod)
            return;
        oldTime = Clock.GameTime;
        foreach (var (owner, events) in playingSoundDict)
        {
            foreach (var (name, sounds) in events)
            {
                for (int i = sounds.Count - 1; i >= 0; i--)
                {
                    if (MayGoOn(sounds[i]) || !sounds[i].CanBDelete())
                        continue;
                    SoundInf.Delete(sounds[i]);
                    sounds.RemoveAt(i);
                }
                if (sounds.Count == 0)
                    events.Remove(name);
            }
            if (events.Count == 0)
                playingSoundDict.Remove(owner);
        }
        UpdateSoundBank();
    }

    /// <summary>Keeps the bank loaded until the handle is given to <see cref="UnloadBank"/>.</summary>
    public SoundBank LoadSoundBank(string bankName, CallBack? callback = null)
    {
        var bank = SoundBank.New(bankName);
        callback?.Invoke();
        return bank;
    }

    /// <summary>Lets go of the bank after a while.</summary>
    public void UnloadBank(SoundBank? bank)
    {
        if (bank == null)
            return;
        bank.MakeTimeStemp();
        banksToUnload.Add(bank);
    }

    public void UpdateSoundBank()
    {
        for (int i = banksToUnload.Count - 1; i >= 0; i--)
        {
            if (Clock.GameTime - banksToUnload[i].timeStemp <= BankRest)
                continue;
            SoundBank.Delete(banksToUnload[i]);
            banksToUnload.RemoveAt(i);
        }
    }

    /// <summary>What has lost its owner never may: nobody else would end it.</summary>
    static bool MayGoOn(SoundInf sound) =>
        sound.bindingObj is { Alive: true } && sound.State() == PlaybackState.Playing
        && (sound.soundType == SoundType.musicBGM || LastingSounds.Contains(sound.pathName));
}
