/*
 * Tests the clock, date formats, background loading and coroutines with a time that moves only
 * when a test advances it. The constructor puts this time into the static Clock.Source, and
 * Dispose returns to the system time for the tests that follow. Frame advances the time before it
 * starts the next frame, and Step runs the coroutines after that, so they see the new time.
 */
using System.Collections;
using Engine.Assets;

namespace Engine.Tests;

[Collection(nameof(EngineThread))]
public sealed class TimeAndTaskTests : IDisposable
{
    readonly ManualTime time = new(new DateTime(2026, 5, 1, 12, 0, 0, DateTimeKind.Utc));

    /// <summary>
    /// The tests expect absolute values such as 0.15, so a new source has to start the clock's
    /// times from zero.
    /// </summary>
    public TimeAndTaskTests() => Clock.Source = time;

    public void Dispose() => Clock.Source = new SystemTime();

    [Fact]
    public void GameTime_IsScaledAndLimitedPerFrame()
    {
        Frame(0.1);
        Clock.Scale = 0.5f;
        Frame(0.1);
        // The second frame counts half: 0.1 + 0.1 * 0.5 = 0.15.
        Assert.Equal(0.15, Clock.GameTime, 6);
        Assert.Equal(0.2, Clock.UnscaledTime, 6);
        // At normal speed, only the limit per frame can keep the game time below 1 after a frame
        // of 60 seconds.
        Clock.Scale = 1;
        Frame(60);
        Assert.True(Clock.GameTime < 1);
        Assert.Equal(60.2, Clock.RealTime, 6);
    }

    [Fact]
    public void TimeOfTests_WaitsForLoading()
    {
        _ = new ManualTime(DateTime.UnixEpoch); // it isn't in use
        var loading = new Loading<string>(static () =>
        {
            Thread.Sleep(100);
            return "";
        }, static text => text);
        // Advancing has to wait in real time for the sleeping thread. Otherwise, the loading would
        // hardly have begun when Done is checked.
        time.Advance(0.1);
        MainThread.Run();
        Assert.True(loading.Done);
    }

    /// <summary>
    /// The date shows mistakes: 3 February reveals a swapped day and month, and 16 o'clock tells
    /// the 12-hour from the 24-hour format. Without a country, the format is that of the invariant
    /// culture.
    /// </summary>
    [Theory]
    [InlineData("US", "2/3/2026 4:05:06 PM")]
    [InlineData("DE", "03.02.2026 16:05:06")]
    [InlineData("GB", "03/02/2026 16:05:06")]
    [InlineData("JP", "2026/02/03 16:05:06")]
    [InlineData("AU", "03/02/2026 4:05:06 PM")]
    [InlineData(null, "02/03/2026 16:05:06")]
    public void Dates_HaveTheFormatOfThePlayersCountry(string? country, string expected)
    {
        var culture = Locale.GetCulture(country);
        var time = new DateTime(2026, 2, 3, 16, 5, 6);
        Assert.Equal(expected, $"{time.ToString("d", culture)} {time.ToString("T", culture)}");
    }

    [Fact]
    public void Coroutine_WaitsForFramesTimeAndInnerCoroutines()
    {
        var steps = new List<string>();
        IEnumerator Inner()
        {
            steps.Add("inner");
            yield return null;
            steps.Add("inner end");
        }
        IEnumerator Outer()
        {
            steps.Add("start");
            yield return null;
            yield return Inner();
            yield return new WaitSeconds(0.25f);
            steps.Add("end");
        }

        var runner = new RoutineRunner();
        var routine = runner.Start(Outer());
        // Start already runs the coroutine up to its first yield.
        Assert.Equal(["start"], steps);
        Step(runner, 0.1);
        Assert.Equal(["start", "inner"], steps);
        Step(runner, 0.1);
        // The outer coroutine continues in the same step in which the inner one ends, so its wait
        // begins here. After 0.2 seconds it still waits, and after 0.3 the 0.25 have passed.
        Assert.Equal(["start", "inner", "inner end"], steps);
        Step(runner, 0.2);
        Assert.False(routine.Done);
        Step(runner, 0.1);
        Assert.True(routine.Done);
        Assert.Equal("end", steps[^1]);
        Assert.Equal(0, runner.Count);
    }

    [Fact]
    public void FailedOrStoppedCoroutine_DoesNotAffectOthers()
    {
        bool cleaned = false;
        IEnumerator Failing()
        {
            yield return null;
            throw new InvalidOperationException("expected by the test");
        }
        IEnumerator Endless()
        {
            try
            {
                while (true)
                    yield return null;
            }
            finally
            {
                cleaned = true;
            }
        }

        var runner = new RoutineRunner();
        var failing = runner.Start(Failing());
        var endless = runner.Start(Endless());
        Step(runner, 0.1);
        Assert.True(failing.Done);
        Assert.IsType<InvalidOperationException>(failing.Error);
        Assert.False(endless.Done);
        endless.Stop();
        // The finally block has run by the end of the step after Stop.
        Step(runner, 0.1);
        Assert.True(cleaned);
        Assert.Equal(0, runner.Count);
    }

    [Fact]
    public void CoroutineThatStopsItself_FinishesItsStepFirst()
    {
        var steps = new List<string>();
        Routine? own = null;
        IEnumerator StopsItself()
        {
            try
            {
                // Start runs the code up to here before it returns, so "own" is assigned only by
                // the time of the next step.
                yield return null;
                own!.Stop();
                steps.Add("rest of the step");
                yield return null;
                steps.Add("never");
            }
            finally
            {
                steps.Add("clean-up");
            }
        }

        var runner = new RoutineRunner();
        own = runner.Start(StopsItself());
        Step(runner, 0.1);
        Step(runner, 0.1);
        Assert.Equal(["rest of the step", "clean-up"], steps);
    }

    [Fact]
    public void FailingWaitCondition_EndsOnlyItsCoroutine()
    {
        IEnumerator Waits(Func<bool> condition)
        {
            yield return new WaitUntil(condition);
        }

        bool conditionMet = false;
        var runner = new RoutineRunner();
        var failing = runner.Start(Waits(() => conditionMet ? throw new InvalidOperationException("expected by the test") : false));
        var working = runner.Start(Waits(() => conditionMet));
        // Both conditions are false at the start, so the failure happens during a step. The
        // working coroutine was started second, which shows that the step continues after the
        // failure.
        conditionMet = true;
        Step(runner, 0.1);
        Assert.IsType<InvalidOperationException>(failing.Error);
        Assert.True(working.Done);
    }

    void Step(RoutineRunner runner, double seconds)
    {
        Frame(seconds);
        runner.Step();
    }

    void Frame(double seconds)
    {
        time.Advance(seconds);
        Clock.NextFrame();
    }
}
