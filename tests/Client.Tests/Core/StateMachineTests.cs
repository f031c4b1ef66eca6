/*
 * Checks how GStateMachine adds, enters, leaves and recycles its states. The nested states write
 * each callback to a shared list, and the tests compare that list with the expected order.
 * Arguments given to AddState arrive in Initial, and those given to ChangeState arrive in a
 * matching Enter.
 */
namespace Game.Tests;

public sealed class StateMachineTests
{
    static readonly List<string> calls = [];

    readonly GStateMachine machine = new();

    /// <summary>
    /// The list is static so that states created by the machine can reach it. The constructor runs
    /// before each test and empties it.
    /// </summary>
    public StateMachineTests() => calls.Clear();

    [Fact]
    public void ChangedState_IsEnteredWithTheArguments()
    {
        machine.AddState<Walking>("fast");
        machine.AddState<Walking>("slow"); // ignored, because this state exists already
        machine.AddState<Resting>();
        Assert.True(machine.ChangeState<Walking>(3));
        // Changing from Walking to itself leaves and enters it again, hence "stop" and "walk 4".
        // Resting overrides BSame, so its repeated change succeeds without a second "rest".
        Assert.True(machine.ChangeState<Walking>(4));
        Assert.True(machine.ChangeState<Resting>());
        Assert.True(machine.ChangeState<Resting>());
        Assert.Equal(["initial fast", "walk 3", "stop", "walk 4", "stop", "rest"], calls);
        Assert.Equal(GStateBase.StateE.sleep, machine.GetState<Walking>()!.State);
        Assert.Equal(GStateBase.StateE.runing, machine.CurState!.State);
        Assert.False(machine.ChangeState<Unknown>());
    }

    [Fact]
    public void SleepingStateMachine_DoesNotUpdate()
    {
        machine.AddState<Walking>("");
        machine.ChangeState<Walking>(1);
        var walking = machine.GetState<Walking>()!;
        calls.Clear();
        machine.BSleeping = true;
        machine.Update();
        machine.BSleeping = false;
        machine.Update();
        machine.BSleeping = true;
        machine.Destroy();
        // Only the update made while awake arrives. Destroying the machine adds no "stop", so the
        // current state is dropped without Exit.
        Assert.Equal(["update"], calls);
        Assert.Null(machine.CurState);
        Assert.False(machine.BSleeping);
        Assert.Null(walking.Parent);

        // The destroyed machine has returned the state to its pool.
        machine.AddState<Walking>("");
        Assert.Same(walking, machine.GetState<Walking>());
    }

    sealed class Walking : GStateBase
    {
        public void Initial(string pace) => calls.Add("initial " + pace);

        public void Enter(int speed) => calls.Add("walk " + speed);

        public override void Exit() => calls.Add("stop");

        public override void Update() => calls.Add("update");
    }

    sealed class Resting : GStateBase
    {
        public override void Enter() => calls.Add("rest");

        /// <summary>Changing to this state again doesn't restart it.</summary>
        public override bool BSame(GStateBase? state) => state == this;
    }

    sealed class Unknown : GStateBase;
}
