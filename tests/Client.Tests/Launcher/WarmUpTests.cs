namespace Game.Tests;

public class WarmUpTests
{
    /// <summary>Otherwise, only a slower start would show an error.</summary>
    [Fact]
    public Task WarmUp_Succeeds() => WarmUp.Start();
}
