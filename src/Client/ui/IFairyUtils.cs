using Engine.Scenes;

namespace Game;

/// <summary>The windows of the game as a whole: their set-up, their scripts and their quality.</summary>
public interface IFairyUtils
{
    /// <summary>Set by scripts: the world stands still, messages are handled on.</summary>
    bool Paused { get; }

    bool Inited { get; }

    /// <summary>The current level of quality.</summary>
    int mQuality { get; }

    void BeforeInit();

    /// <summary>Starts the scripts and their windows.</summary>
    void Init();

    void Update();

    void Destroy();

    void SetQuality(int level);

    /// <summary>The level ends, and with it what is shown about it.</summary>
    void ForceCloseAllWnds() { }

    /// <summary>The address of an item of a UI package; none when it hasn't such an item.</summary>
    string? GetItemURL(string package, string item) => null;

    /// <summary>None when there is no picture at that address.</summary>
    Sprite? GetPicture(string url) => null;
}

/// <summary>No windows.</summary>
public sealed class NoFairyUtils : Singleton<NoFairyUtils>, IFairyUtils
{
    public bool Paused => false;

    public bool Inited => false;

    public int mQuality { get; private set; } = 2;

    public void BeforeInit() { }

    public void Init() { }

    public void Update() { }

    public void Destroy() { }

    public void SetQuality(int level) => mQuality = level;
}
