/*
 * Opens the map tool in a scripted window and checks that it paints correctly when much input
 * falls into few frames. Send queues several inputs and then runs a single frame, and GroundAt
 * reads the ground under a pixel from the map.
 */
using System.Numerics;
using Engine;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Game;
using Game.Tests;
using GKMap;
using Play.Tools;

namespace Play.Tests;

public sealed class GroundToolTests
{
    [Fact]
    public void SlowFrames_LoseNoClicksAndLeaveNoGaps() => FreshClient.Run(static () =>
    {
        var window = new ScriptedWindow(1280, 720, new NullGpu());
        Screen.Open(window);
        new WorldTool().Open();
        GameDriver.Until(static () => World.Find<BigWorldMap>() is { IsShown: true });
        var map = World.Find<BigWorldMap>()!;

        // The button chooses the next ground.
        var button = new Vector2(554, 40);
        Send((InputKind.PointerDown, button), (InputKind.PointerUp, button));
        var chosen = (GROUND)GKMapConfigData.configs[GKMapConfigData.Ground].Array[1].index;

        var click = new Vector2(640, 250);
        // The ground must differ beforehand, or the click would prove nothing.
        Assert.NotEqual(chosen, GroundAt(click));
        Send((InputKind.PointerDown, click), (InputKind.PointerUp, click));
        Assert.Equal(chosen, GroundAt(click));

        var (start, end) = (new Vector2(340, 450), new Vector2(940, 450));
        // The pointer jumps 600 pixels between two frames. The loop below then looks about every 6
        // pixels for a gap in the stroke.
        Send((InputKind.PointerDown, start));
        Send((InputKind.PointerMove, end));
        for (float i = 0; i <= 1; i += 0.01f)
            Assert.Equal(chosen, GroundAt(Vector2.Lerp(start, end, i)));

        // Input counts Y from the top, ScreenToWorldPos from the bottom: in a window 720 high, 250
        // becomes 470.
        GROUND GroundAt(Vector2 pixel) => map.GetGround(WorldMapManager.ScreenToWorldPos(pixel with { Y = Screen.Height - pixel.Y }));

        void Send(params ReadOnlySpan<(InputKind Kind, Vector2 Position)> inputs)
        {
            foreach (var (kind, position) in inputs)
                window.Enqueue(new InputEvent(kind, position.X, position.Y, Code: 1, Clicks: 1));
            GameLoop.Step();
        }
    });
}
