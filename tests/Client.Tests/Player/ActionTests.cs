using System.Numerics;
using Engine.Ui;
using Google.Protobuf;
using Tovrin;

namespace Game.Tests;

/// <summary>The player wants something done: his unit walks there, and the server is asked.</summary>
public sealed class ActionTests
{
    const float FrameTime = 1 / 32f;
    const uint Tree = 90001;

    static PlayerSelf Self => GameApp.Instance.UnitManager.Self!;

    static InteractionManager Manager => GameApp.Instance.InteractionManager;

    [Fact]
    public void APressWalksThereAndAsks() => FreshClient.Run(static () =>
    {
        using var visitor = new Visitor();
        var button = Begin(visitor, "main_btn", Com_Actions.Chop, Com_Actions.Pick);
        Assert.False(button.Enabled);
        Put(visitor, Tree, new Vector3(3, 0, 0), Com_Actions.Mine, Com_Actions.Chop);
        Assert.Equal((true, "Chop"), (button.Enabled, button.Text));
        Click(button);
        Assert.IsType<HeroStatePathfinding>(Self.State.CurState);
        Pass(1);
        Assert.IsType<ActorStateIdleWithNoTag>(Self.State.CurState);
        Assert.InRange(Self.Skin!.Position.X, 1, 2.5f);
        var asked = Assert.Single(Asked(visitor));
        Assert.Equal(((int)Tree, Com_Actions.Chop, 0), (asked.TargetObjId, asked.ActionType, asked.ActionState));
    });

    /// <summary>Makes a button known and lets the player's unit do something.</summary>
    static GComponent Begin(Visitor visitor, string name, params Com_Actions[] actions)
    {
        visitor.Tell((ServerMessageID.ServerActionsChange,
            new Server_Actions_Change { ObjId = Self.Data!.UserObjId, Actions = { actions } }));
        visitor.AssertHears();
        var button = new GComponent();
        Manager.InitBtn(name, button);
        Headless.Frame(FrameTime);
        return button;
    }

    static void Put(Visitor visitor, uint number, Vector3 place, params Com_Actions[] actions)
    {
        var creature = new Common_Creature
        {
            UserObjId = number, Prefab = "dockhare", Actions = { actions }, PhysicsRange = 50, Prop = new Server_Prop
            {
                ObjId = number, PropertyInt =
                {
                    new Property_Info_int { Type = ValueType.PropPosX, Value = (int)(place.X * 100) },
                    new Property_Info_int { Type = ValueType.PropPosZ, Value = (int)(place.Z * 100) },
                },
            },
        };
        visitor.Tell((ServerMessageID.ServerCreatureAppear, new Server_Creature_Appear { Creature = creature }));
        visitor.AssertHears();
        Headless.Frame(FrameTime);
        Headless.Frame(FrameTime);
    }

    static void Click(GObject button)
    {
        button.Dispatch(UIEvent.TouchBegin);
        button.Dispatch(UIEvent.TouchEnd);
    }

    static void Pass(float seconds)
    {
        for (float time = 0; time < seconds; time += FrameTime)
            Headless.FrameWithServer(FrameTime);
    }

    /// <summary>What the server has been asked to do since the last look.</summary>
    static Client_Play_Action_Req[] Asked(Visitor visitor)
    {
        // What was sent before has arrived before.
        int pings = Pings();
        GNetUtil.SendNetMessage(new Client_Time_Delay(), GGameTcpConnect.Name);
        Headless.Until(() => Pings() > pings);
        var asked = visitor.Said.Asked(ClientMessageID.ClientPlayActionReq, Client_Play_Action_Req.Parser);
        visitor.Said.Clear();
        return asked;

        int Pings() => visitor.Said.Asked(ClientMessageID.ClientTimeDelay, Client_Time_Delay.Parser).Length;
    }
}
