using Engine;

namespace Game;

/// <summary>The running game: the hub on which every game-wide event is raised and heard.</summary>
public sealed class GameApp : IGame
{
    static GameApp? _Intance;

    /// <summary>There is none until the host was given its game, which comes before everything else.</summary>
    public static GameApp Instance => _Intance ??= (GCore.Instance?.Game as GameApp)!;

    /// <summary>The eight letters that the script texts were enciphered with; whoever builds the content sets them.</summary>
    public static string GetCryptKey() => Preferences.GetText("ScriptTextKey");

    protected override void OnInitialBegin() { }

    protected override void OnInitialEnd() { }

    protected override void OnDestroy() { }

    protected override void OnUpdate() { }

    protected override void OnLateUpdate() { }
}
