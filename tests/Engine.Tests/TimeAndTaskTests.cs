using System.Collections;

namespace Engine.Tests;

[Collection(nameof(EngineThread))]
public sealed class TimeAndTaskTests : IDisposable
{
    readonly ManualTime time = new(new DateTime(2026, 5, 1, 12, 0, 0, DateTimeKind.Utc));

    public TimeAndTaskTests() => Clock.Source = time;

    public void Dispose() => Clock.Source = new SystemTime();

    [Fact]
    public void GameTimeFollowsItsScaleAndForgetsLongPauses()
    {
        Frame(0.1);
        Clock.Scale = 0.5f;
        Frame(0.1);
        Assert.Equal(0.15, Clock.GameTime, 6);
        Assert.Equal(0.2, Clock.UnscaledTime, 6);
        Clock.Scale = 1;
        Frame(60);
        Assert.True(Clock.GameTime < 1);
        Assert.Equal(60.2, Clock.RealTime, 6);
    }

    [Theory]
    [InlineData("US", "2/3/2026 4:05:06 PM")]
    [InlineData("DE", "03.02.2026 16:05:06")]
    [InlineData("GB", "03/02/2026 16:05:06")]
    [InlineData("JP", "2026/02/03 16:05:06")]
    [InlineData("AU", "03/02/2026 4:05:06 PM")]
    [InlineData(null, "02/03/2026 16:05:06")]
    public void DatesAreWrittenAsInThePlayersCountry(string? country, string expected)
    {
        var culture = Locale.Of(country);
        var time = new DateTime(2026, 2, 3, 16, 5, 6);
        Assert.Equal(expected, $"{time.ToString("d", culture)} {time.ToString("T", culture)}");
    }

    [Fact]
    public void TasksStepThroughFramesWaitsAndInnerTasks()
    {
        var seen = new List<string>();
        IEnumerator Inner()
        {
            seen.Add("inner");
            yield return null;
            seen.Add("inner end");
        }
        IEnumerator Outer()
        {
            seen.Add("start");
            yield return null;
            yield return Inner();
            yield return new WaitSeconds(0.25f);
            seen.Add("end");
        }

        var runner = new RoutineRunner();
        var routine = runner.Start(Outer());
        Assert.Equal(["start"], seen);
        Step(runner, 0.1);
        Assert.Equal(["start", "inner"], seen);
        Step(runner, 0.1);
        Assert.Equal(["start", "inner", "inner end"], seen);
        Step(runner, 0.2);
        Assert.False(routine.Done);
        Step(runner, 0.1);
        Assert.True(routine.Done);
        Assert.Equal("end", seen[^1]);
        Assert.Equal(0, runner.Count);
    }

    [Fact]
    public void AFailedOrStoppedTaskEndsAloneAndRunsItsCleanUp()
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
        Step(runner, 0.1);
        Assert.True(cleaned);
        Assert.Equal(0, runner.Count);
    }

    [Fact]
    public void ATaskThatStopsItselfCleansUpOnceWhenItsStepIsOver()
    {
        var seen = new List<string>();
        Routine? own = null;
        IEnumerator StopsItself()
        {
            try
            {
                yield return null;
                own!.Stop();
                seen.Add("rest of the step");
                yield return null;
                seen.Add("never");
            }
            finally
            {
                seen.Add("clean-up");
            }
        }

        var runner = new RoutineRunner();
        own = runner.Start(StopsItself());
        Step(runner, 0.1);
        Step(runner, 0.1);
        Assert.Equal(["rest of the step", "clean-up"], seen);
    }

    [Fact]
    public void AWaitThatFailsEndsOnlyItsTask()
    {
        IEnumerator Waits(Func<bool> condition)
        {
            yield return new WaitUntil(condition);
        }

        bool asked = false;
        var runner = new RoutineRunner();
        var failing = runner.Start(Waits(() => asked ? throw new InvalidOperationException("expected by the test") : false));
        var sound = runner.Start(Waits(() => asked));
        asked = true;
        Step(runner, 0.1);
        Assert.IsType<InvalidOperationException>(failing.Error);
        Assert.True(sound.Done);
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
