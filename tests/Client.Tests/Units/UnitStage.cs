using System.Collections;
using Engine.Scenes;
using Google.Protobuf;
using Tovrin;

namespace Game.Tests;

/// <summary>A client without a window, in a level without ground. Tests send it messages like the server.</summary>
static class UnitStage
{
    public const uint PlayerId = 7000;
    const long PlayerUser = 42;

    static readonly GTovrinProtocolImpl reactions = new() { Connect = new GGameTcpConnect() };

    /// <summary>Called for each new unit.</summary>
    public static Action? OnNewUnit { get; set; }

    /// <summary>The units on the level's map. The level has a map only if a test sets this list.</summary>
    public static HashSet<IMapUnit>? OnMap { get; set; }

    public static UnitManager Units => GameApp.Instance.UnitManager;

    /// <summary>The unit events with their data.</summary>
    public static List<string> Events { get; } = [];

    /// <summary>Uses the assets and tables of the sample world.</summary>
    public static void Start()
    {
        Headless.Start(new GameApp { NewLevel = _ => new Level() });
        Units.UnitMade += (_, _) => OnNewUnit?.Invoke();
        Headless.Until(() => GameApp.bInitialed);
        GameApp.Instance.GameData.CurLevelData.CurPlayModel = WorldType.WorldNpcperk;
        GameApp.Instance.GameData.Self.SelfUserId = PlayerUser;
        GameApp.Instance.EnterLevel(LevelTypeE.common, completeCB: null);
        Layers.SetName(GroundShadows.Layer, "Shadow");
        new SceneObject("Main Camera").Add<Camera>().Transform.EulerAngles = new(40, 0, 0);
        string[] events = [GameMessage.UnitBaseCreated, GameMessage.OnJoinRoomCompleteNotify, GameMessage.OnUnitBaseDestroy];
        foreach (string name in events)
            GameApp.Instance.AddEventListener(name, e => Events.Add($"{e.Type} {e.Data}"));
        Join();
    }

    public static PlayerSelf Join()
    {
        var properties = new Server_Prop { ObjId = PlayerId };
        Create(new Common_Creature { UserId = PlayerUser, UserObjId = PlayerId, Prefab = "player", Prop = properties });
        return Units.Self!;
    }

    public static UnitBase Create(Common_Creature creature)
    {
        Assert.True(GameApp.Instance.LevelManager!.CreateUnit(creature, LevelUnitManager.NoDrop, x: 0, y: 0, z: 0));
        return Units.GetUnitByObjId(creature.UserObjId)!;
    }

    /// <summary>Runs frames until the unit has loaded.</summary>
    public static void Show(UnitBase unit) => Headless.Until(() =>
    {
        Headless.Frame(0.03);
        return unit.Skin is { FirstLoadLock: false, WexaAnimRender.mTextureLoaded: true };
    });

    /// <summary>Handles a message as if the server had sent it.</summary>
    public static void Receive(ServerMessageID id, string hex) => Receive(id, ByteString.CopyFrom(Convert.FromHexString(hex)));

    public static void Receive(ServerMessageID id, IMessage message) => Receive(id, message.ToByteString());

    static void Receive(ServerMessageID id, ByteString body)
    {
        Assert.True(reactions.DealProtocol(new ProtocolStruct(new MsgHead { Id = (uint)id, Data = body })));
    }

    sealed class Map : DefaultWorldMap
    {
        public override void UnitChanged(IMapUnit unit) => OnMap!.Add(unit);

        public override void UnitDestroyed(IMapUnit unit) => OnMap!.Remove(unit);
    }

    sealed class Level : LevelUnitManager, ILevelManager
    {
        readonly Map map = new();

        public bool LevelLoadCompleted => true;

        public IWorldMap? WorldMap => OnMap == null ? null : map;

        public CameraCtrl CameraCtrl { get; } = new(GameApp.Instance.GameData.CurLevelData, Units);

        public float CameraTargetRotation => CameraCtrl.CameraTargetRotation;

        public IEnumerator LoadLevel()
        {
            yield break;
        }

        public IEnumerator LoadSceneComplete()
        {
            yield break;
        }

        public void DestroyLevel() => Units.Destroy();
    }
}
