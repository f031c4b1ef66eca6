/*
 * Tests the event dispatcher: adding and removing listeners, limits on how often they are called,
 * and changes made while an event is being raised. The listeners A and B write a letter and their
 * listener data to a shared list, so one text shows who was called, in which order and with what.
 * Raise empties that list before it raises an event, while tests that call DispatchEvent directly
 * let it grow. The later tests cover events keyed by two numbers, the sender and allocations.
 */
namespace Game.Tests;

public sealed class DispatcherTests
{
    readonly Dispatcher events = new();
    readonly List<string> received = [];

    void A(GEvent e) => received.Add("a" + e.ListenerData);

    void B(GEvent e) => received.Add("b" + e.ListenerData);

    [Fact]
    public void ListenerWithACount_IsRemovedAfterThatManyEvents()
    {
        events.AddEventOnce("x", A);
        events.AddEventListener("x", B, count: 3);
        events.AddEventListener("x", A); // Has no effect, because A was already added.
        // The first event reaches A and B, the next two only B, and the fourth nobody.
        // DispatchEvent still returns true then, so its result doesn't tell whether a listener was
        // called.
        for (int i = 0; i < 4; i++)
            Assert.True(events.DispatchEvent("x"));
        Assert.Equal(["a", "b", "b", "b"], received);
        Assert.False(events.HasEventListener("x"));
        events.AddEventListener("x", A, count: 0); // Without a limit.
        for (int i = 0; i < 3; i++)
            events.DispatchEvent("x");
        Assert.Equal(7, received.Count);
    }

    [Fact]
    public void ListenerAddedWithDifferentData_CanBeRemovedSeparately()
    {
        // Scripts pass each number as a separate object, but equal numbers must count as the same data.
        events.AddEventListenerWithData("x", A, 1);
        events.AddEventListenerWithData("x", A, 2);
        events.AddEventListenerWithData("x", A, 2);
        // Without data, A counts as already added, whatever data it was added with. In the same
        // way, the removal without data further down takes away the A that still has the data 2.
        events.AddEventListener("x", A);
        Assert.Equal("a1 a2", Raise("x"));
        events.RemoveEventListenerStrict("x", A); // Removes nothing, because each use of A creates a new delegate.
        events.RemoveEventListenerWithData("x", A, 1);
        Assert.Equal("a2", Raise("x"));
        events.RemoveEventListener("x", A);
        Assert.Equal("", Raise("x"));

        // The strict removal compares the delegate object itself, so adding and removing must use
        // the same one.
        Action<GEvent> sameDelegate = A;
        events.AddEventListener("x", null); // Removed together with the next one.
        events.AddEventListener("x", sameDelegate);
        events.RemoveEventListenerStrict("x", sameDelegate);
        Assert.False(events.HasEventListener("x"));
    }

    [Fact]
    public void ListenerRemovedDuringAnEvent_IsNotCalled()
    {
        // The first listener runs before A and removes it, so A must be skipped although it was
        // there when the event began.
        events.AddEventListener("remove", _ => events.RemoveEventListener("remove", A), count: 1);
        events.AddEventListener("remove", A);
        Assert.Equal("", Raise("remove"));

        events.AddEventListener("clear", _ => events.ClearEvent());
        events.AddEventListener("clear", A);
        Assert.Equal("", Raise("clear"));
    }

    [Fact]
    public void ListenerAddedDuringAnEvent_GetsTheNextOne()
    {
        events.AddEventListener("add", _ => events.AddEventOnce("add", A), count: 1);
        Assert.Equal("", Raise("add"));
        Assert.Equal("a", Raise("add"));
        Assert.Equal("", Raise("add"));

        // The pooled item of a removed listener can be reused at once for the same event.
        events.AddEventListener("swap", _ =>
        {
            events.RemoveEventListener("swap", A);
            events.AddEventListener("swap", B);
        }, count: 1);
        events.AddEventListener("swap", A);
        Assert.Equal("", Raise("swap"));
        Assert.Equal("b", Raise("swap"));
    }

    [Fact]
    public void NestedEvent_ReachesOneTimeListenersOnlyOnce()
    {
        // The outer listener is used up before its own call, so the nested event reaches only A
        // and B. When the outer event goes on, A is used up too and only B is called again.
        events.AddEventOnce("x", e =>
        {
            received.Add("outer");
            events.DispatchEvent("x");
        });
        events.AddEventOnce("x", A);
        events.AddEventListener("x", B);
        Assert.Equal("outer a b b", Raise("x"));
        Assert.Equal("b", Raise("x"));
    }

    [Fact]
    public void FailingListener_StopsOnlyTheCurrentEvent()
    {
        bool fails = true;
        events.AddEventOnce("x", A);
        events.AddEventListener("x", _ =>
        {
            if (fails)
                throw new InvalidOperationException("expected by the test");
        });
        events.AddEventListener("x", B);
        // The exception doesn't leave DispatchEvent, but B is no longer reached. The failed event
        // doesn't use up the one-time listener either, so A is called once more in the next event
        // and is gone in the third.
        Assert.Equal("a", Raise("x"));
        fails = false;
        Assert.Equal("a b", Raise("x"));
        Assert.Equal("b", Raise("x"));
    }

    [Fact]
    public void EventWithTwoNumbers_ReachesItsListeners()
    {
        Assert.False(events.DispatchPropEvent(5, 2));
        events.AddEventPropListenerWithData(5, 2, A, "1");
        // The same listener with other data is a separate entry with its own limit, so the second
        // event reaches only the entry with \"1\".
        events.AddEventPropListenerWithData(5, 2, A, "2", count: 1);
        Assert.False(events.DispatchPropEvent(2, 5));
        Assert.True(events.DispatchPropEvent(5, 2));
        Assert.True(events.DispatchPropEvent(5, 2));
        Assert.Equal(["a1", "a2", "a1"], received);
        events.RemovePropEventListener(5, 2, A);
        Assert.False(events.DispatchPropEvent(5, 2));
        // The second number is shifted by 20 bits, so that swapped numbers have different hashes.
        Assert.Equal(1 | 2 << 20, new PropKey(1, 2).GetHashCode());
    }

    [Fact]
    public void Listeners_GetTheSender()
    {
        var other = new Dispatcher();
        var senders = new List<IDispatcher?>();
        events.AddEventListener("x", e => senders.Add(e.Sender));
        events.DispatchEvent("x");
        events.DispatchEvent(other, "x");
        var e = GEvent.New("x");
        e.SetSender(other);
        // The sender is put back after the call, which the check of e.Sender below relies on.
        events.DispatchEvent(e); // During the call, the dispatcher replaces the event's sender.
        Assert.Equal([events, other, events], senders);
        Assert.Same(other, e.Sender);
        Assert.Null(events.Sender);
        Assert.False(events.DispatchEvent((GEvent?)null));
    }

    [Fact]
    public void RepeatedEvent_AllocatesNothing()
    {
        int calls = 0;
        events.AddEventListener("x", _ => calls++);
        // The first event runs before the measurement, so that whatever is only created once isn't
        // counted. It is also why the calls add up to 101.
        events.DispatchEvent("x");
        long before = GC.GetAllocatedBytesForCurrentThread();
        for (int i = 0; i < 100; i++)
            events.DispatchEvent("x");
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);
        Assert.Equal(101, calls);
    }

    /// <summary>Raises the event, and returns what the listeners have recorded.</summary>
    string Raise(string type)
    {
        // The list is emptied first, so the result holds this event only, and it is an empty
        // string if nobody was called.
        received.Clear();
        events.DispatchEvent(type);
        return string.Join(' ', received);
    }
}
