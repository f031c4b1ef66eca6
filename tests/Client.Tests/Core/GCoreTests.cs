/*
 * Tests how GCore drives a game, its modules, timers and coroutines from frame to frame. All take
 * part by adding their names to one static list, and Frame empties it, runs one frame of 0.1 s and
 * returns the names as a text. Start builds the host with a recording game and adds the modules,
 * but they are initialized only in the first frame. Most tests therefore run one frame before they
 * check what an ordinary one does.
 */
using System.Collections;

namespace Game.Tests;

public sealed class GCoreTests
{
    /// <summary>
    /// It is static because the test bodies are static lambdas, which can't reach instance members.
    /// </summary>
    static readonly List<string> calls = [];

    [Fact]
    public void GameCallbacks_AreCalledInOrder() => FreshClient.Run(static () =>
    {
        var host = Start(new Module("one"), new Module("two"));
        Assert.Equal("OnInitialBegin begin one.Initial two.Initial end OnInitialEnd "
            + "OnUpdate tick one.Update two.Update OnLateUpdate", Frame());
        // With frames of 0.1 s, a delay of 0.15 s is over in the second frame, and the second call
        // follows two frames later. The fourth frame thus uses up the count of 2.
        host.Timer.CallLater(() => calls.Add("timer"), 0.15f, count: 2);
        host.CoroutinePool.StartCoroutine(Steps);
        Assert.Equal("OnUpdate step tick one.Update two.Update OnLateUpdate", Frame());
        Assert.Equal("OnUpdate step tick timer one.Update two.Update OnLateUpdate", Frame());
        Assert.Equal("OnUpdate tick one.Update two.Update OnLateUpdate", Frame());
        Assert.Equal("OnUpdate tick timer one.Update two.Update OnLateUpdate", Frame());

        calls.Clear();
        // The game is told before its modules, which follow in the order they were added. After
        // that no host is left, so a further frame records nothing.
        host.Object.DestroyNow();
        Assert.Equal(["OnDestroy", "one.Destroy", "two.Destroy"], calls);
        Assert.Null(GCore.Instance);
        Assert.Equal("", Frame());
    });

    [Fact]
    public void FailingModule_DoesNotAffectOthers() => FreshClient.Run(static () =>
    {
        var host = Start(new Module("one") { Update = () => throw new InvalidOperationException("expected by the test") },
            new Module("two"));
        host.Timer.CallLater(() => throw new InvalidOperationException("expected by the test"), 0);
        host.Timer.CallLater(() => calls.Add("timer"), 0);
        Frame();
        // The failing call comes first, so \"timer\" in the next frame shows that the remaining
        // timers still ran. The frame after it shows that neither call is repeated.
        host.Timer.CallLater(() => throw new InvalidOperationException("expected by the test"), 0);
        host.Timer.CallLater(() => calls.Add("timer"), 0);
        Assert.Equal("OnUpdate tick timer one.Update two.Update OnLateUpdate", Frame());
        Assert.Equal("OnUpdate tick one.Update two.Update OnLateUpdate", Frame());
    });

    [Fact]
    public void ModuleAddedTwice_IsInitializedOnce() => FreshClient.Run(static () =>
    {
        var early = new Module("early");
        var host = Start(early);
        host.AddModule(early);
        Assert.DoesNotContain("early.Initial", calls);
        Frame();
        calls.Clear();
        // Once the first frame has run, a new module is initialized at once instead of in the next
        // frame. A known module is not initialized again, and removing it doesn't call its
        // Destroy.
        host.AddModule(new Module("late"));
        host.AddModule(early);
        host.RemoveModule(early);
        Assert.Equal(["late.Initial"], calls);
        Assert.Equal("OnUpdate tick late.Update OnLateUpdate", Frame());
    });

    [Fact]
    public void InstanceIds_StartAtAHundred() => FreshClient.Run(static () =>
    {
        Assert.Equal(100u, GCore.GenInstanceID());
        Assert.Equal(101u, GCore.GenInstanceID());
    });

    [Fact]
    public void Coroutines_CanBeStopped() => FreshClient.Run(static () =>
    {
        var host = Start();
        Frame();
        var failing = host.CoroutinePool.StartCoroutine(static parameter => Failing(parameter), "expected by the test");
        var first = host.CoroutinePool.StartCoroutine(Steps);
        var second = host.CoroutinePool.StartCoroutine(Steps);
        // The pool looks for the function, not for a certain run of it. The single \"step\" in the
        // next frame comes from the second coroutine.
        host.CoroutinePool.StopCoroutine(Steps); // Only stops the first one.
        Assert.True(first.BDied);
        Assert.Same(second.Start(), second.Start());
        Assert.Equal("OnUpdate step tick OnLateUpdate", Frame());
        Assert.True(failing.poolDestroyed());

        // The variable is assigned only when StartCoroutine returns. The coroutine therefore
        // yields before it uses the variable, as the part before the first yield may run during
        // the start.
        CoroutineItem? own = null;
        IEnumerator StopsItself()
        {
            yield return null;
            own!.Stop();
            // Stopping doesn't interrupt the running code. Only this yield gives control back to
            // the pool, which must not resume the coroutine.
            yield return null;
            calls.Add("never");
        }
        own = host.CoroutinePool.StartCoroutine(StopsItself);
        Frame();
        Assert.True(own.poolDestroyed());
        Assert.Equal("OnUpdate tick OnLateUpdate", Frame());
    });

    static IEnumerator Steps()
    {
        yield return null;
        calls.Add("step");
        yield return null;
        calls.Add("step");
    }

    static IEnumerator Failing(object? why)
    {
        yield return null;
        throw new InvalidOperationException((string?)why);
    }

    static GCore Start(params Module[] modules)
    {
        Headless.Prepare();
        var host = GCore.Instance!;
        host.GCoreStart(new RecordingGame());
        // The begin and end events are raised in the first frame, so listeners added after
        // GCoreStart still hear them.
        host.AddEventListener(GEvent.EVENT_GCORE_INITIALBEGIN, _ => calls.Add("begin"));
        host.AddEventListener(GEvent.EVENT_GCORE_INITIALEND, _ => calls.Add("end"));
        host.AddEventListener(GEvent.EVENT_TIMER_UPDATETICK, e => calls.Add(e.Sender == host.Timer ? "tick" : "?"));
        foreach (var module in modules)
            host.AddModule(module);
        return host;
    }

    static string Frame()
    {
        calls.Clear();
        Headless.Frame(0.1);
        return string.Join(' ', calls);
    }

    sealed class Module(string name) : IGCoreModule
    {
        /// <summary>
        /// This delegate shares its name with the interface's method, which is why that one is
        /// implemented explicitly.
        /// </summary>
        public Action? Update { get; init; }

        public void Initial() => calls.Add(name + ".Initial");

        public void Destroy() => calls.Add(name + ".Destroy");

        void IGCoreModule.Update()
        {
            // The name is recorded before the delegate runs, so a module that throws still shows
            // up in the frame's text.
            calls.Add(name + ".Update");
            Update?.Invoke();
        }
    }

    sealed class RecordingGame : IGame
    {
        protected override void OnInitialBegin() => calls.Add(nameof(OnInitialBegin));

        protected override void OnInitialEnd() => calls.Add(nameof(OnInitialEnd));

        protected override void OnDestroy() => calls.Add(nameof(OnDestroy));

        protected override void OnUpdate() => calls.Add(nameof(OnUpdate));

        protected override void OnLateUpdate() => calls.Add(nameof(OnLateUpdate));
    }
}
