using Engine.Display;
using Engine.Scenes;
using Engine.Ui;

namespace Game;

/// <summary>Connects the recorder to the game's connections and its main loop.</summary>
public sealed class GKATSystem : Component
{
    const string Room = "Room";

    bool wasLoading;
    GKATWindow? window;

    static GKATManager Manager => GKATManager.Instance;

    /// <summary>Must be called before the game starts.</summary>
    public static void Open() => new SceneObject(nameof(GKATSystem)) { Persistent = true }.Add<GKATSystem>();

    /// <summary>Describes the current state of the game. It is the same after a recording and its replay.</summary>
    public static string Describe()
    {
        var units = GameApp.Instance.UnitManager;
        var position = units.PlayerPosition;
        string windows = string.Join(' ', GRoot.Instance.Children.OfType<Window>().Select(window => window.Name));
        string ids = string.Join(' ', units.UnitLst.Select(unit => unit.Data?.UserObjId).Order());
        return FormattableString.Invariant($"Player: {position?.X:F1} {position?.Z:F1}. Windows: {windows}. Units: {ids}.");
    }

    protected override void OnWake() => Manager.MessageHandler = NetExecute;

    /// <summary>
    /// Runs just before the connections are updated, so that recorded messages arrive in the same frame as in the recording.
    /// </summary>
    protected override void OnLateFrame()
    {
        // Accessing GameApp.Instance earlier would create GCore too soon.
        if (GCore.BInitialed)
        {
            var connections = GameApp.Instance.ConnectManager;
            connections.Replaying = Manager.GetState;
            connections.OnDealProtocolEvent ??= Manager.OnNetDelegate;
            WatchLoading(connections.Connect);
            window ??= new GKATWindow(Manager);

            // During a replay, the game ignores the player's input, but the recorder's window still reacts to it.
            window.HandleInput(Manager.GetState ? ((ScriptedWindow)Screen.Window).Ignored : Screen.Events);
        }
        Manager.Update();
    }

    /// <summary>While a room loads, messages wait. Recorded ones have to wait too.</summary>
    void WatchLoading(GTCPConnect? game)
    {
        bool isLoading = game is { CanBDealNetMsg: false };
        if (isLoading == wasLoading)
            return;
        wasLoading = isLoading;
        if (isLoading)
            Manager.OnLoadDelegate(LoadType.LoadScene, Room);
        else
            Manager.OnLoadDelegateFinishCallback(LoadType.LoadScene, Room);
    }

    /// <summary>Passes a recorded message to the handlers of its connection.</summary>
    static void NetExecute(MsgHead message, int socketType)
    {
        var connections = GameApp.Instance.ConnectManager;
        GTCPConnect? connect = socketType == 1 ? connections.Connect : connections.LobbyConnect;
        connect?.Offer(new ProtocolStruct(message));
    }
}
