using Engine;
using Engine.Audio;

namespace Game;

public sealed partial class SoundManager
{
    /// <summary>Seconds of game time between two clean-ups.</summary>
    const float CleanUpPeriod = 5;

    /// <summary>Seconds of game time for which a bank stays loaded after its last sound, because it is often needed again.</summary>
    const float UnusedBankSeconds = 120;

    /// <summary>Banks whose sounds are over.</summary>
    static readonly List<SoundBank> banksToUnload = [];

    /// <summary>When the last clean-up took place, in game time.</summary>
    double oldTime;

    /// <summary>The full paths of loops that play until they are stopped.</summary>
    static List<string> LastingSounds => DBManager.Getinstance().GetRessound_whitenameList().soundLst;

    /// <summary>Every few seconds, removes sounds that are over, and stops those that have played for too long.</summary>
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
                    if (MayContinue(sounds[i]) || !sounds[i].CanBDelete())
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

    /// <summary>Loads a bank. Pass the result to <see cref="UnloadBank"/> when it is no longer needed.</summary>
    public SoundBank LoadSoundBank(string bankName, CallBack? callback = null)
    {
        var bank = SoundBank.New(bankName);
        callback?.Invoke();
        return bank;
    }

    /// <summary>Releases the bank after a while.</summary>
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
            if (Clock.GameTime - banksToUnload[i].timeStemp <= UnusedBankSeconds)
                continue;
            SoundBank.Delete(banksToUnload[i]);
            banksToUnload.RemoveAt(i);
        }
    }

    /// <summary>Whether the sound may play for any time. Sounds whose owner is gone may not, because nobody would stop them.</summary>
    static bool MayContinue(SoundInf sound) =>
        sound.bindingObj is { Alive: true } && sound.State() == PlaybackState.Playing
        && (sound.soundType == SoundType.musicBGM || LastingSounds.Contains(sound.pathName));
}
