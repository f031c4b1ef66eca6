namespace Game;

/// <summary>Loads the collections that sounds come in, and knows which sound is where.</summary>
public interface ISoundBankManager
{
    /// <summary>From a sound event's path to the name of its bank.</summary>
    IReadOnlyDictionary<string, string> EventsOfBank { get; }

    /// <summary>The bank added last is loaded first.</summary>
    void addBank(string name);

    void StartLoad();
}
