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

    public GTCPConnectManager? ConnectManager { get; private set; }

    protected override void OnInitialBegin() => GNetManager.Instance.Initial();

    protected override void OnInitialEnd()
    {
        GNetReconnectManager.Instance.Initial();
        ConnectManager = new GTCPConnectManager();
    }

    protected override void OnDestroy()
    {
        GNetReconnectManager.Instance.OnDestroy();
        ConnectManager?.CloseAllConnect();
    }

    protected override void OnUpdate()
    {
        GNetReconnectManager.Instance.Update();
        ConnectManager?.Update();
    }

    protected override void OnLateUpdate() { }
}
