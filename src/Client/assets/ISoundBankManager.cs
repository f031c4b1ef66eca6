namespace Game;

/// <summary>Loads the collections that sounds come in.</summary>
public interface ISoundBankManager
{
    /// <summary>The bank added last is loaded first.</summary>
    void addBank(string name);

    void StartLoad();
}

/// <summary>No sounds.</summary>
sealed class NoSoundBankManager : ISoundBankManager
{
    public void addBank(string name) { }

    public void StartLoad() { }
}
