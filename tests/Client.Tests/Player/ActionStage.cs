/*
 * Puts a player with chosen actions into a simulated client and plays the part of the server
 * around it. Messages go in through SendFromServer, game time passes in Advance, and TakeRequests
 * hands out what the client has sent and empties the log. The static helpers work on the global
 * GameApp.Instance, so they need a client that is already in a room. Disposing the stage also
 * disposes the client, even one that the caller passed in.
 */
using System.Numerics;
using Engine.Ui;
using Google.Protobuf;
using Tovrin;

namespace Game.Tests;

/// <summary>A player in the sample world, with entities around them that offer actions.</summary>
sealed class ActionStage : IDisposable
{
    /// <summary>
    /// A power of two, so that sums of it are exact in a float: Advance(1) runs exactly 32 frames.
    /// </summary>
    const float FrameTime = 1 / 32f;

    readonly ClientInRoom client;

    /// <param name="playerActions">The actions that the player can do.</param>
    public ActionStage(params Com_Actions[] playerActions) : this(new ClientInRoom(), playerActions) { }

    /// <param name="client">A client in any room.</param>
    public ActionStage(ClientInRoom client, params Com_Actions[] playerActions)
    {
        this.client = client;
        // The message is addressed to the player's own object, so Self.Data has to exist before a
        // stage is built.
        SendFromServer(ServerMessageID.ServerActionsChange, new Server_Actions_Change { ObjId = Self.Data!.UserObjId, Actions = { playerActions } });
        GameApp.Instance.AddEventListener(
            GameMessage.MainWnd_AddTalkByString, e => ChatLines.Add(((Server_Chat_Ntf)e.Data!).ChatContent));
    }

    public static PlayerSelf Self => GameApp.Instance.UnitManager.Self!;

    public static InteractionManager Manager => GameApp.Instance.InteractionManager;

    /// <summary>What characters have said.</summary>
    public List<string> ChatLines { get; } = [];

    public static GComponent AddButton(string name)
    {
        var button = new GComponent();
        Manager.InitBtn(name, button);
        Advance(FrameTime);
        return button;
    }

    public static void Click(GObject button)
    {
        // No frame runs between the two events, so this is the shortest possible press.
        button.Dispatch(UIEvent.TouchBegin);
        button.Dispatch(UIEvent.TouchEnd);
    }

    public static void Move(Vector3 direction) => GameApp.Instance.DispatchEvent(GameMessage.LevelMsg_LeftStick, direction);

    public static void Advance(float seconds)
    {
        // Rounds up to whole frames: 0.1 s becomes 4 frames, or 0.125 s, and 0 s runs none.
        for (float time = 0; time < seconds; time += FrameTime)
            Headless.FrameWithServer(FrameTime);
    }

    public void AddEntity(
        uint id, string prefab, Vector3 at, Com_Actions action, params (ValueType Type, int Value)[] properties)
    {
        // Coordinates travel as whole hundredths, so 3.25 is sent as 325. The height at.Y isn't
        // sent.
        var sentProperties = new Server_Prop { ObjId = id };
        (ValueType, int)[] position = [(ValueType.PropPosX, (int)(at.X * 100)), (ValueType.PropPosZ, (int)(at.Z * 100))];
        foreach (var (type, value) in position.Concat(properties))
            sentProperties.PropertyInt.Add(new Property_Info_int { Type = type, Value = value });
        SendFromServer(ServerMessageID.ServerCreatureAppear, new Server_Creature_Appear
        {
            Creature = new Common_Creature
            {
                UserObjId = id, Prefab = prefab, Actions = { action }, PhysicsRange = 50, Prop = sentProperties,
            },
        });
        // Gives the client time to create the unit, since callers look it up right after this
        // call.
        Advance(2 * FrameTime);
    }

    public void RemoveEntity(uint id) =>
        SendFromServer(ServerMessageID.ServerCreatureDisappear, new Server_Creature_Disappear { ObjId = id });

    /// <summary>Replaces the contents of a bag by one tool or weapon.</summary>
    public void FillBag(bag_type bag, string prefab, params Com_Actions[] actions) =>
        SendFromServer(ServerMessageID.ServerAllBagNtf, new Server_All_Bag_Ntf
        {
            OwnerObjid = (int)Self.Data!.UserObjId, Type = bag, Maxsize = 4,
            Info = { new Common_Item { ItemObjid = 51, Type = bag, Index = 1, EquipSlot = 1, PrefabName = prefab, Num = 1, Acions = { actions } } },
        });

    public void SendFromServer(ServerMessageID id, IMessage message) => client.SendFromServer((id, message));

    /// <summary>The requests that the server has received since the last call.</summary>
    public T[] TakeRequests<T>(ClientMessageID id, MessageParser<T> parser) where T : IMessage<T>
    {
        // When this message arrives, all earlier ones have arrived too.
        int pings = Pings();
        GNetUtil.SendNetMessage(new Client_Time_Delay(), GGameTcpConnect.Name);
        Headless.Until(() => Pings() > pings);
        var requests = client.SentMessages.Requests(id, parser);
        // This drops messages of all types, not only those with the given id. Read a second type
        // before calling this if both matter.
        client.SentMessages.Clear();
        return requests;

        int Pings() => client.SentMessages.Requests(ClientMessageID.ClientTimeDelay, Client_Time_Delay.Parser).Length;
    }

    public Client_Play_Action_Req[] TakeRequests() => TakeRequests(ClientMessageID.ClientPlayActionReq, Client_Play_Action_Req.Parser);

    public void Dispose() => client.Dispose();
}
