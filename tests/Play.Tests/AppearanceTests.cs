/*
 * Creates a character through the real client with another hair, hair colour, hat and clothes,
 * then reads the build overrides and the hair tint from its figure in the world.
 */
using System.Numerics;
using Game;
using Game.Tests;
using Servers;

namespace Play.Tests;

/// <summary>Characters look in the world as their player has chosen.</summary>
public sealed class AppearanceTests : IDisposable
{
    readonly string folder = Directory.CreateTempSubdirectory("world-").FullName;

    public void Dispose() => Directory.Delete(folder, recursive: true);

    [Fact]
    public void ChosenAppearance_IsShownInTheWorld()
    {
        using var world = new LocalWorld(folder);
        // The client's lambda is static and can't capture the world, so SignUp picks the URL up
        // from the AppContext.
        AppContext.SetData("service", world.Login.Url);
        FreshClient.Run(static () =>
        {
            using var player = GameDriver.SignUp();

            // Each word selects the next option for that part.
            player.CreateCharacter("hair", "color", "hat", "hat", "clothes");

            var figure = GameApp.Instance.UnitManager.Self!.Skin!.WexaAnimRender!;
            Assert.Superset(
                new HashSet<string> { "player_braid", "player_bobble", "player_coat" }, figure.OverrideBuild.ToHashSet());
            // Superset allows further builds, so a build that must be gone needs its own check.
            Assert.DoesNotContain("player_bushy", figure.OverrideBuild);
            Assert.Equal(new Vector3(224, 170, 84) / 255, ColorOfHair(figure));
        });
    }

    static Vector3 ColorOfHair(JAnimRender figure)
    {
        var color = figure.OverSymbolsColor["hair"];
        return new Vector3(color.R, color.G, color.B);
    }
}
