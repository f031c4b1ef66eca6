/*
 * Checks when components are called, and what happens to objects that are deactivated, destroyed,
 * copied or replaced by a new scene. InWorld surrounds each test, and World.Frame runs one frame.
 * CallRecorder writes down each callback, so a test compares its whole history with one line of
 * text. Actor runs actions that a test supplies, mostly to destroy objects in the middle of a
 * callback. Adding a component wakes and enables it at once if its object is active, whereas its
 * start waits for the next frame.
 */
using Engine.Scenes;

namespace Engine.Tests.Scenes;

public sealed class LifeCycleTests : WorldTest
{
    [Fact]
    public void Component_IsCalledInTheCorrectOrder() => InWorld(() =>
    {
        var recorder = new SceneObject("a").Add<CallRecorder>();
        World.Frame();
        recorder.Enabled = false;
        World.Frame();
        recorder.Object.Active = false;
        // Enabling has no effect while the object is inactive. The call to OnEnabled follows when
        // the object becomes active, and OnStart isn't repeated.
        recorder.Enabled = true;
        recorder.Object.Active = true;
        World.Frame();
        recorder.Object.Destroy();
        // Destroy takes effect at the end of the next frame, so the component still gets "frame
        // late" before "disabled destroy". The frame after that adds nothing.
        Assert.True(recorder.Alive);
        World.Frame();
        World.Frame();
        Assert.False(recorder.Alive);
        Assert.Equal(
            "wake enabled start frame late disabled enabled frame late frame late disabled destroy", recorder.Text);
    });

    [Fact]
    public void InactiveOrDestroyedParent_AffectsItsChildren() => InWorld(() =>
    {
        var parent = new SceneObject("parent");
        var recorder = new SceneObject("child", parent.Transform).Add<CallRecorder>();
        parent.Active = false;
        Assert.False(recorder.Running);
        World.Frame();
        parent.Active = true;
        parent.DestroyNow();
        // There is no "start", because the only frame ran while the parent was inactive.
        Assert.Equal("wake enabled disabled enabled disabled destroy", recorder.Text);
        Assert.False(recorder.Object.Alive);
        Assert.Empty(World.Objects);
        // A destroyed parent is refused, and the failed constructor must not leave an object in
        // the world.
        Assert.Throws<ArgumentException>(() => new SceneObject("late", parent.Transform));
        Assert.Empty(World.Objects);
    });

    [Fact]
    public void ObjectsDestroyedDuringAFrame_DoNotAffectOthers() => InWorld(() =>
    {
        var victim = new SceneObject("victim");
        var parent = new SceneObject("parent");
        var child = new SceneObject("child", parent.Transform);
        var before = new SceneObject("before").Add<CallRecorder>();
        CallRecorder? added = null;
        var actor = new SceneObject("actor").Add<Actor>();
        actor.Frame = () =>
        {
            victim.DestroyNow();
            // The action runs in both frames, but only the first may add a recorder.
            added ??= actor.Object.Add<CallRecorder>();
            throw new InvalidOperationException("expected by the test");
        };
        // Added after the actor, so its OnFrame would come after the actor's. The actor destroys
        // it before that, but OnStart has already run, as all starts precede the first OnFrame.
        var victimRecorder = victim.Add<CallRecorder>();
        var after = new SceneObject("after").Add<CallRecorder>();

        // The child's OnDestroy destroys its parent, and the parent's component destroys its own object.
        child.Add<Actor>().Destroyed = parent.DestroyNow;
        var last = parent.Add<Actor>();
        last.Destroyed = parent.DestroyNow;

        World.Frame();
        Assert.Equal("wake enabled start disabled destroy", victimRecorder.Text);
        // Equal texts show that the actor's exception didn't keep later components from their
        // calls.
        Assert.Equal(before.Text, after.Text);
        // A component added during a frame is woken and enabled at once, but joins in only from
        // the next frame.
        Assert.Equal("wake enabled", added!.Text);
        World.Frame();
        Assert.Equal("wake enabled start frame late", added.Text);
        // Leads back into itself: the child's OnDestroy destroys the parent, which includes the
        // child, and the parent's component then destroys the parent once more. Each must still
        // end up destroyed, without endless recursion.
        child.DestroyNow();
        Assert.False(parent.Alive);
        Assert.False(last.Alive);
        Assert.Equal(["before", "actor", "after"], World.Objects.Select(remaining => remaining.Name));
    });

    [Fact]
    public void ComponentsRemovedWhileDeactivating_DoNotAffectOthers() => InWorld(() =>
    {
        var sceneObject = new SceneObject("thing");
        var first = sceneObject.Add<Actor>();
        var second = sceneObject.Add<Actor>();
        var third = sceneObject.Add<CallRecorder>();
        // Removes two components while the object is going through them. The third moves from
        // index 2 to 0 and must still be disabled, exactly once.
        second.Disabled = () =>
        {
            first.Destroy();
            second.Destroy();
        };
        sceneObject.Active = false;
        Assert.Equal("wake enabled disabled", third.Text);
        Assert.Single(sceneObject.Components);
    });

    [Fact]
    public void Copy_RefersToItsOwnComponents() => InWorld(() =>
    {
        var other = new SceneObject("other");
        var original = new SceneObject("lamp") { Layer = 3 };
        original.Transform.EulerAngles = new(0, 30, 0);
        var bulb = new SceneObject("bulb", original.Transform) { Active = false };
        var lamp = original.Add<Lamp>();
        (lamp.Power, lamp.Bulb, lamp.Friends, lamp.Enabled) = (5, bulb, [other.Transform, bulb.Transform], false);

        var copy = original.Copy(other.Transform);
        var copied = copy.Get<Lamp>()!;
        Assert.Equal(("lamp", 3, other.Transform), (copy.Name, copy.Layer, copy.Transform.Parent));
        Assert.Equal(new(0, 30, 0), copy.Transform.LocalEulerAngles);
        // The original woke with a power of 0, since the value was set later. A 5 here shows that
        // the copy receives its values before OnWake, which runs although the component is
        // disabled.
        Assert.Equal((5, false, 5), (copied.Power, copied.Enabled, copied.PowerAtWake));
        Assert.Same(copy.Transform.Children[0].Object, copied.Bulb);
        Assert.False(copied.Bulb!.Active);
        // References within the copied object lead to the new counterparts, those to outside
        // objects stay as they are.
        Assert.Equal([other.Transform, copied.Bulb.Transform], copied.Friends);

        // A copy within the original doesn't contain itself.
        var inner = original.Copy(bulb.Transform);
        Assert.Empty(Assert.Single(inner.Transform.Children).Children);
    });

    [Fact]
    public void Components_CanBeFoundInChildren() => InWorld(() =>
    {
        var root = new SceneObject("root");
        var middle = new SceneObject("middle", root.Transform);
        var leaf = new SceneObject("leaf", middle.Transform);
        var (top, low) = (root.Add<CallRecorder>(), leaf.Add<CallRecorder>());
        Assert.Same(low, middle.GetInChildren<CallRecorder>());
        Assert.Same(top, root.GetOrAdd<CallRecorder>());
        Assert.Same(top, World.Find<CallRecorder>());
        middle.Active = false;
        // The search skips inactive objects, including the one where it begins.
        Assert.Null(middle.GetInChildren<CallRecorder>());
        var all = new List<CallRecorder>();
        root.CollectInChildren(all);
        // Results are appended to the list. The first call found only "top", the second adds "top"
        // and "low".
        root.CollectInChildren(all, inactiveToo: true);
        Assert.Equal([top, top, low], all);
    });

    [Fact]
    public void NewScene_ReplacesAllExceptPersistentObjects() => InWorld(() =>
    {
        SceneLoader.Register("meadow", () => new SceneObject("tree"));
        SceneLoader.Register("broken", () => throw new InvalidOperationException("expected by the test"));
        var old = new SceneObject("old");
        var kept = new SceneObject("kept") { Persistent = true };
        var keptChild = new SceneObject("kept child", kept.Transform);

        // The second request replaces the first within the same frame, so "broken" isn't run. The
        // change waits for the next frame, and "old" is alive until then.
        var (replaced, load) = (SceneLoader.Load("broken"), SceneLoader.Load("meadow"));
        Assert.True(old.Alive);
        World.Frame();
        Assert.False(replaced.Succeeded);
        Assert.True(load.Done && load.Succeeded);
        // The child survives through its parent, without being marked as persistent itself.
        Assert.Equal(["kept", "kept child", "tree"], World.Objects.Select(found => found.Name));

        SceneObject[] objects = [.. World.Objects];
        var unwanted = SceneLoader.Load("meadow");
        SceneLoader.Cancel(unwanted);
        World.Frame();
        Assert.True(unwanted.Done && !unwanted.Succeeded);
        Assert.Equal(objects, World.Objects);

        var unknown = SceneLoader.Load("nowhere");
        World.Frame();
        Assert.True(unknown.Done && !unknown.Succeeded);
        // An unknown name leaves the current scene and its three objects in place.
        Assert.Equal(("meadow", 3), (SceneLoader.Current, World.Objects.Count));
        SceneLoader.Load("broken");
        World.Frame();
        // A scene that fails while it is built doesn't bring back the previous one: the tree is
        // gone, and only the persistent objects remain.
        Assert.Equal([kept, keptChild], World.Objects);
    });

    [Fact]
    public void IdleFrame_AllocatesNothing() => InWorld(() =>
    {
        for (int i = 0; i < 100; i++)
            new SceneObject("idle").Add<Actor>();
        // The first frames include OnStart and may allocate, so they run before the measurement.
        World.Frame();
        World.Frame();
        long before = GC.GetAllocatedBytesForCurrentThread();
        for (int i = 0; i < 10; i++)
            World.Frame();
        Assert.Equal(before, GC.GetAllocatedBytesForCurrentThread());
    });

    sealed class CallRecorder : Component
    {
        readonly List<string> entries = [];

        public string Text => string.Join(' ', entries);

        protected override void OnWake() => entries.Add("wake");

        protected override void OnStart() => entries.Add("start");

        protected override void OnFrame() => entries.Add("frame");

        protected override void OnLateFrame() => entries.Add("late");

        protected override void OnEnabled() => entries.Add("enabled");

        protected override void OnDisabled() => entries.Add("disabled");

        protected override void OnDestroy() => entries.Add("destroy");
    }

    /// <summary>
    /// Actions that aren't set are skipped without allocating, which lets the idle test use this
    /// class. CallRecorder's growing list would spoil the count.
    /// </summary>
    sealed class Actor : Component
    {
        public Action? Frame;
        public Action? Disabled;
        public Action? Destroyed;

        protected override void OnFrame() => Frame?.Invoke();

        protected override void OnDisabled() => Disabled?.Invoke();

        protected override void OnDestroy() => Destroyed?.Invoke();
    }

    sealed class Lamp : Component
    {
        public int Power { get; set; }

        public SceneObject? Bulb { get; set; }

        public List<Transform> Friends = [];

        public int PowerAtWake { get; private set; }

        protected override void OnWake() => PowerAtWake = Power;
    }
}
