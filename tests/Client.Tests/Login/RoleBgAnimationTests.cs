using static Game.UtilFunc;

namespace Game.Tests;

/// <summary>The scene behind the character list. It has two places for characters, and turns from one to the other.</summary>
public sealed class RoleBgAnimationTests
{
    [Fact]
    public void EachTurn_ShowsTheOtherCharacter() => FreshClient.Run(static () =>
    {
        AssetFolders.Start(
            ("tex/create_character:tex/create_character/atlas-0.png", ""),
            ("common/1001:common/1001/config/resmainroleinfolist.bytes", "\0\0\0\0"));
        GCore.Instance!.GCoreStart(Headless.WithoutWindows());
        AnimFolders.Put("create_character", SampleAnimal.Animations(
            "bg", 2, ("idle1", 6), ("idle1_2", 6), ("turn1", 6), ("turn1_2", 6),
            ("idle2", 6), ("turn2", 6), ("turn2_2", 6)), SampleAnimal.Build("create_character"));

        // During a turn, the player can't choose another character. This counts how often that is allowed again.
        int unlocked = 0;
        GameApp.Instance.AddEventListener(GameMessage.LockRoleChangeOp, _ => unlocked++);
        var scene = RoleBgAnimation.Instance;

        // Before the scene is loaded, there is no turn to wait for.
        scene.PlayBgAvatarAnim(["turn", "idle1"], new AvatarInfo(), null);
        Assert.Equal(1, unlocked);

        scene.InitBGAnimationPara(x: 0, y: 0, z: 0, scaleX: 1, scaleY: 1, scaleZ: 1);

        // The pose that is requested; the animations that are played during the turn and afterwards; and who is shown then.
        (string Pose, string Turn, string Idle, string Character)[] turns =
        [
            ("idle1", "turn1", "idle1_2", "player2"), ("idle1", "turn1_2", "idle1", "player1"),
            ("idle1", "turn1", "idle1_2", "player2"), ("idle2", "turn2_2", "idle2", "player1"),
            ("idle2", "turn2", "idle2", "player2"),
        ];
        foreach (var (pose, turn, idle, character) in turns)
        {
            int before = unlocked;
            scene.PlayBgAvatarAnim(["turn", pose], new AvatarInfo(), null);
            var renderer = RoleBgAnimation.animRender!;
            Assert.Equal((turn, false, before), (renderer.AnimName, renderer.PlayLoop, unlocked));
            AnimFolders.Frames(20, 1 / 30.0);
            Assert.Equal((idle, true, before + 1), (renderer.AnimName, renderer.PlayLoop, unlocked));
            Assert.Equal(character, scene.GetPlayer!.Name);
            Assert.Equal(character == "player1", scene.swapPlayer1!.playerRoot!.Active);
            Assert.Equal(character == "player2", scene.swapPlayer2!.playerRoot!.Active);
            Assert.Contains("player_emotes", scene.GetPlayer.Get<JAnimRender>()!.OverrideBuild);
        }

        // A new scene starts with the first character, whichever was shown before.
        scene.bgAnimationGO!.Destroy();
        AnimFolders.Frames(1, 1 / 30.0);
        scene.InitBGAnimationPara(x: 0, y: 0, z: 0, scaleX: 1, scaleY: 1, scaleZ: 1);
        scene.PlayBgAvatarAnim(["turn", "idle1"], new AvatarInfo(), null);
        Assert.Equal(("turn1", "player2"), (RoleBgAnimation.animRender!.AnimName, scene.GetPlayer!.Name));
    });
}
