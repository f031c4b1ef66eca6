/*
 * Checks that a world asked to use a port that is taken gets another address, and that a restarted
 * one gets its old address back.
 */
using Servers;

namespace Game.Tests;

public sealed class LocalWorldTests
{
    [Fact]
    public void RestartedWorld_KeepsItsAddressIfThePortIsFree()
    {
        string folder = Directory.CreateTempSubdirectory("world-").FullName;
        string address;
        using (var first = new LocalWorld(Path.Combine(folder, "first")))
        {
            address = first.Login.Url;
            using var second = new LocalWorld(Path.Combine(folder, "second"), port: new Uri(address).Port);
            Assert.NotEqual(address, second.Login.Url);
        }
        // The first world has been disposed of by now, so its port is free again.
        using (var restarted = new LocalWorld(Path.Combine(folder, "first"), port: new Uri(address).Port))
            Assert.Equal(address, restarted.Login.Url);
        Directory.Delete(folder, recursive: true);
    }
}
