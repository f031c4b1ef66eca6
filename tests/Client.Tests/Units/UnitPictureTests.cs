/*
 * Runs two prepared scenes in a fresh client and has PictureCheck judge each after its number of
 * frames.
 */
using Engine.Tests;
using Play.Scenes;

namespace Game.Tests;

public sealed class UnitPictureTests
{
    [Fact]
    public void Players_WearTheirChosenClothes() => FreshClient.Run(static () => PictureCheck.Scene(new Visitors(), frames: 10));

    [Fact]
    public void Fight_LooksAsExpected() => FreshClient.Run(static () => PictureCheck.Scene(new Skirmish(), frames: 66));
}
