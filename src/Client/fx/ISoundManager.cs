namespace Game;

/// <summary>What the loading of the sound banks needs of the <see cref="SoundManager"/>.</summary>
public interface ISoundManager
{
    SoundBank LoadSoundBank(string bankName, SoundManager.CallBack? callback = null);

    /// <summary>Learns the volume groups of all loaded banks.</summary>
    void GetGameSoundBankVCAs();

    /// <summary>Sets all volumes as the player wants them.</summary>
    void Init();
}
