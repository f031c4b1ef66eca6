using static Game.UtilFunc;

namespace Game.Tests;

/// <summary>Two characters take turns in front of whoever makes or chooses a role.</summary>
public sealed class RoleBgAnimationTests
{
    [Fact]
    public void EachTurnBringsTheOtherCharacter() => FreshClient.Run(static () =>
    {
        Recorder.Answers["IGameParts.DownloadedVersion"] = static () => "0.0.0.0";
        AssetFolders.Start(
            ("tex/create_character:tex/create_character/atlas-0.png", ""),
            ("common/1001:common/1001/config/resmainroleinfolist.bytes", "\0\0\0\0"));
        GCore.Instance!.GCoreStart(new GameApp(Recorder.Of<IGameParts>()));
        AnimFolders.Put("create_character", SampleAnimal.Animations(
            "bg", 2, ("idle1", 6), ("idle1_2", 6), ("turn1", 6), ("turn1_2", 6)), SampleAnimal.Build("create_character"));
        int allowed = 0;
        GameApp.Instance.AddEventListener(GameMessage.LockRoleChangeOp, _ => allowed++);
        var scene = RoleBgAnimation.Instance;
        scene.PlayBgAvatarAnim(["turn", "idle1"], new AvatarInfo(), null);
        Assert.Equal(1, allowed);

        scene.InitBGAnimationPara(0, 0, 0, 1, 1, 1);
        (string Turn, string Idle, string Character)[] turns =
            [("turn1", "idle1_2", "player2"), ("turn1_2", "idle1", "player1"), ("turn1", "idle1_2", "player2")];
        foreach (var (turn, idle, character) in turns)
        {
            int before = allowed;
            scene.PlayBgAvatarAnim(["turn", "idle1"], new AvatarInfo(), null);
            var renderer = RoleBgAnimation.animRender!;
            Assert.Equal((turn, false, before), (renderer.AnimName, renderer.PlayLoop, allowed));
            AnimFolders.Frames(20, 1 / 30.0);
            Assert.Equal((idle, true, before + 1), (renderer.AnimName, renderer.PlayLoop, allowed));
            Assert.Equal(character, scene.GetPlayer!.Name);
            Assert.Equal(character == "player1", scene.swapPlayer1!.playerRoot!.Active);
            Assert.Equal(character == "player2", scene.swapPlayer2!.playerRoot!.Active);
        }
    });
}
