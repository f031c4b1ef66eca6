namespace Game.Tests;

public class WarmUpTests
{
    /// <summary>An error in the warm-up would only make the start slower, so nobody would notice it.</summary>
    [Fact]
    public Task WarmUp_Succeeds() => WarmUp.Start();
}
