using Engine.Display;
using Engine.Scenes;
using Engine.Ui;

namespace Game;

/// <summary>Joins the recorder to the game's connections and frames. Without it the game knows nothing of a recorder.</summary>
public sealed class GKATSystem : Component
{
    const string Room = "Room";

    bool loading;
    GKATWindow? window;

    static GKATManager Manager => GKATManager.Instance;

    /// <summary>Before the game starts.</summary>
    public static void Open() => new SceneObject(nameof(GKATSystem)) { Persistent = true }.Add<GKATSystem>();

    /// <summary>Where the game has come to. Two runs of one session say the same.</summary>
    public static string Describe()
    {
        var units = GameApp.Instance.UnitManager;
        var place = units.PlayerPosition;
        string windows = string.Join(' ', GRoot.Instance.Children.OfType<Window>().Select(window => window.Name));
        string others = string.Join(' ', units.UnitLst.Select(unit => unit.Data?.UserObjId).Order());
        return FormattableString.Invariant($"Player: {place?.X:F1} {place?.Z:F1}. Windows: {windows}. Units: {others}.");
    }

    protected override void OnWake() => Manager.Servers = NetExecute;

    /// <summary>Just before the connections are looked at: what is played comes when it came.</summary>
    protected override void OnLateFrame()
    {
        // Its host makes itself when it is first asked for, and must not before it has a game.
        if (GCore.BInitialed)
        {
            var connections = GameApp.Instance.ConnectManager;
            connections.Replaying = Manager.GetState;
            connections.OnDealProtocolEvent ??= Manager.OnNetDelegate;
            WatchLoading(connections.Connect);
            window ??= new GKATWindow(Manager);
            window.Hear(Manager.GetState ? ((ScriptedWindow)Screen.Window).Ignored : Screen.Events);
        }
        Manager.Update();
    }

    /// <summary>Messages wait while a room loads, so the recorded ones do as well.</summary>
    void WatchLoading(GTCPConnect? game)
    {
        bool now = game is { CanBDealNetMsg: false };
        if (now == loading)
            return;
        loading = now;
        if (now)
            Manager.OnLoadDelegate(LoadType.LoadScene, Room);
        else
            Manager.OnLoadDelegateFinishCallback(LoadType.LoadScene, Room);
    }

    /// <summary>Hands a recorded message to those who would have heard it from the connection.</summary>
    static void NetExecute(MsgHead message, int socketType)
    {
        var connections = GameApp.Instance.ConnectManager;
        GTCPConnect? connect = socketType == 1 ? connections.Connect : connections.LobbyConnect;
        connect?.Offer(new ProtocolStruct(message));
    }
}
