/*
 * Checks that a typed event in GameEvents and the string event of the same name on GameApp reach
 * each other's listeners, in the order in which the calls are made.
 */
namespace Game.Tests;

public sealed class GameEventTests
{
    [Fact]
    public void Event_ReachesListenersByObjectAndByName() => FreshClient.Run(static () =>
    {
        Headless.Start();
        var received = new List<string>();
        void OnUnitCreated(uint unit) => received.Add($"unit {unit}");
        GameEvents.UnitBaseCreated.Add(OnUnitCreated);
        GameEvents.UnitBaseCreated.Add(OnUnitCreated); // Has no effect, because the listener was already added.
        GameApp.Instance.AddEventListener("UnitBaseCreated", e => received.Add($"{e.Type} {e.Data}"));
        GameEvents.UnitBaseCreated.Raise(7);
        // The data must be a uint, as in 8u, because the typed listener takes one.
        GameApp.Instance.DispatchEvent("UnitBaseCreated", 8u);
        GameEvents.UnitBaseCreated.Remove(OnUnitCreated);
        GameEvents.UnitBaseCreated.Raise(9);
        Assert.Equal(["unit 7", "UnitBaseCreated 7", "unit 8", "UnitBaseCreated 8", "UnitBaseCreated 9"], received);
    });
}
