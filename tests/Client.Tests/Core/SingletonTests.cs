/*
 * Checks how long the different kinds of singletons live. Logging out keeps some managers, cleans
 * others in place and replaces the rest, while swapping the collection in GameApp replaces the
 * managers held there. Scene components and methods marked with an attribute follow the life of
 * their object or manager. The tests run through FreshClient because they release and replace
 * static instances.
 */
using Engine.Scenes;

namespace Game.Tests;

public sealed class SingletonTests
{
    [Fact]
    public void Logout_ResetsManagersOfThePlayer() => FreshClient.Run(static () =>
    {
        var (kept, cleaned, released) = (Kept.Instance, Cleaned.Instance, Released.Instance);
        Assert.Same(released, Released.Instance);
        // The second round shows that the cleaned manager stays registered for later logouts: its
        // count goes to 1 and then 2 on the same object.
        for (int logout = 1; logout <= 2; logout++)
        {
            ApplicationManager.ReleaseAllApplicationManager();
            Assert.Same(kept, Kept.Instance);
            Assert.Same(cleaned, Cleaned.Instance);
            Assert.Equal(logout, cleaned.Logouts);
            Assert.NotSame(released, Released.Instance);
        }
        Cleaned.ManualRelease();
        Assert.NotSame(cleaned, Cleaned.Instance);
        ApplicationManager.ReleaseAllApplicationManager();
        // The replacement starts at 0 and hears only this logout, so it has 1 and not 3.
        Assert.Equal(1, Cleaned.Instance.Logouts);
    });

    [Fact]
    public void NewCollectionOfSingletons_IsIndependent() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        var (old, letters, timers) = (GameApp.Instance.Singletons, MailManager.Instance, XTimerManager.Instance);
        GameApp.Instance.Singletons = new Singletons();
        Assert.NotSame(letters, MailManager.Instance);
        Assert.NotSame(timers, XTimerManager.Instance);
        GameApp.Instance.Singletons = old;
        // Instance looks into the current collection at each access, so putting the old collection
        // back also brings back its managers.
        Assert.Same(letters, MailManager.Instance);
    });

    [Fact]
    public void SecondSingletonComponent_IsDestroyed() => FreshClient.Run(static () =>
    {
        var placed = new SceneObject("placed").Add<Lonely>();
        Assert.Same(placed, Lonely.Instance);
        Assert.True(placed.Object.Persistent);
        var second = new SceneObject("second").Add<Lonely>();
        // The surplus component is checked only after a frame has passed, whereas DestroyNow below
        // takes effect at once.
        World.Frame();
        Assert.False(second.Alive);
        placed.Object.DestroyNow();
        Assert.NotSame(placed, Lonely.Instance);
    });

    [Fact]
    public void MarkedMethods_ListenUntilTheirManagerIsDestroyed() => FreshClient.Run(static () =>
    {
        var manager = new Marked();
        // Constructing the manager is enough to connect its marked methods; no further call is
        // needed.
        Assert.Equal(["+OnEvent"], MarkAttribute.Calls);
        manager.Destroy();
        Assert.Equal(["+OnEvent", "-OnEvent"], MarkAttribute.Calls);
    });

    sealed class Kept : ManagerSingleton<Kept>;

    sealed class Cleaned : ManagerCleanSingleton<Cleaned>, ILogout
    {
        public int Logouts { get; private set; }

        public void OnLogoutClean() => Logouts++;
    }

    sealed class Released : ReleaseSingleton<Released>;

    sealed class Lonely : EngineSingleton<Lonely>;

    sealed class Marked : BaseManager
    {
        [Mark]
        public void OnEvent() { }
    }

    sealed class MarkAttribute : GCoreBaseAttribute
    {
        /// <summary>
        /// Static, because the runtime creates the attribute objects and the test holds no
        /// reference to them.
        /// </summary>
        public static readonly List<string> Calls = [];

        public override void InjectMethod(object target, System.Reflection.MethodInfo method) => Calls.Add("+" + method.Name);

        public override void UnInjectMethod(object target, System.Reflection.MethodInfo method) => Calls.Add("-" + method.Name);
    }
}
