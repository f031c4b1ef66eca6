namespace Game;

/// <summary>Plays the game's sounds.</summary>
public interface ISoundManager
{
    /// <summary>Keeps a bank loaded until the handle is given back.</summary>
    SoundBank? LoadSoundBank(string bankName, Action<SoundBank>? callback);

    /// <summary>Learns the volume groups of all loaded banks.</summary>
    void GetGameSoundBankVCAs();

    void Init();
}

/// <summary>Silence.</summary>
sealed class NoSoundManager : ISoundManager
{
    public static readonly NoSoundManager Instance = new();

    public SoundBank? LoadSoundBank(string bankName, Action<SoundBank>? callback) => null;

    public void GetGameSoundBankVCAs() { }

    public void Init() { }
}
