namespace Game;

/// <summary>The platform's directory, which contains the addresses of the game's servers.</summary>
[ForScripts]
public interface IQuarvModule : IPlatformModule
{
    void RequestQuarvInfo(string openID, Action<List<PlatformQuarvData>?> callback);

    void Update();
}

/// <summary>An empty directory.</summary>
public sealed class EmptyQuarvModule : EmptyModule<EmptyQuarvModule>, IQuarvModule
{
    public void RequestQuarvInfo(string openID, Action<List<PlatformQuarvData>?> callback) => callback([]);

    public void Update() { }
}
