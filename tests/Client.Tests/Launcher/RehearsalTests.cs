namespace Game.Tests;

public class RehearsalTests
{
    /// <summary>The game wouldn't say so: it only starts slower then.</summary>
    [Fact]
    public Task GoesThrough() => Rehearsal.Begin();
}
