using System.Numerics;
using Engine.Display;
using Engine.Graphics;

namespace Engine.Tests.Scenes;

/// <summary>The base of tests for drawn items. The off-screen window has 800 x 400 pixels.</summary>
public abstract class DrawingTest : WorldTest
{
    protected static ManualTime Time { get; } = new(new DateTime(2026, 5, 1, 12, 0, 0, DateTimeKind.Utc));

    protected static void Drawing(Action test) => InWorld(() =>
    {
        Clock.Source = Time;
        Dice.Seed(1);
        Screen.Open(new ScriptedWindow(800, 400, new NullGpu()));
        test();
    });

    /// <summary>Runs a frame and returns what the cameras have drawn.</summary>
    protected static IReadOnlyList<DrawnPass> Draw()
    {
        GameLoop.Step();

        // The first pass clears the window.
        return ((NullGpu)Screen.Gpu).LastFrame.Skip(1).ToList();
    }

    protected static void AssertClose(Vector3 expected, Vector3 actual, float within = 1e-2f) =>
        Assert.True(Vector3.Distance(expected, actual) < within, $"{expected} expected, {actual} found");
}
