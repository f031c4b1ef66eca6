using System.Numerics;
using Engine.Scenes;
using Tovrin;

namespace Game.Tests;

/// <summary>Units from the server's first word about them to the last.</summary>
public sealed class UnitLifeTests
{
    const string Appear = "0a39180220d9363a2408d9361204080110641205080610b0091205082310f4031205080810c80112040824105a4208646f63"
        + "6b686172658001800818b00928f403";
    const uint Beast = 7001;

    [Fact]
    public void ACreatureStandsAnimatedAndGoesWithoutATrace() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        int objects = CountObjects();
        UnitStage.Events.Clear();

        UnitStage.Receive(ServerMessageID.ServerCreatureAppear, Appear);
        var beast = UnitStage.Units.GetUnitByObjId(Beast)!;
        Assert.IsType<Game.Player>(beast);
        Assert.Equal(new Vector3(12, 0, 5), beast.Skin!.SkinObj!.Transform.Position);
        Assert.Equal(["UnitBaseCreated 7001", "OnJoinRoomCompleteNotify 7001"], UnitStage.Events);
        UnitStage.Show(beast);
        Assert.Equal("idle_loop", beast.Skin.WexaAnimRender!.AnimName);
        Assert.Equal(ActorFaceEnum.FACING_RIGHT, beast.Skin.FaceDirection);

        UnitStage.Receive(ServerMessageID.ServerCreatureDisappear, "08d9361001");
        Assert.Equal("OnUnitBaseDestroy 7001", UnitStage.Events[^1]);
        Assert.Null(UnitStage.Units.GetUnitByObjId(Beast));
        Assert.True(beast.Alive);
        Headless.Frame();
        Assert.False(beast.Alive);
        Assert.Equal(objects, CountObjects());
        Assert.Empty(Headless.Errors);
    });

    static int CountObjects() => UnitStage.Units.Root.Transform.Children.Count;
}
