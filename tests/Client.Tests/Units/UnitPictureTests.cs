using Engine.Tests;
using Play.Scenes;

namespace Game.Tests;

public sealed class UnitPictureTests
{
    [Fact]
    public void PlayersWearWhatTheyChose() => FreshClient.Run(static () => PictureCheck.Scene(new Visitors(), frames: 10));

    [Fact]
    public void FightsAreSeen() => FreshClient.Run(static () => PictureCheck.Scene(new Skirmish(), frames: 66));
}
