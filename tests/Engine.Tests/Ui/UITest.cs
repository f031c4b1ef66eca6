/*
 * Gives UI tests a complete engine without a real window or graphics card. Run puts the test on
 * the engine's thread, replaces clock and screen, registers the package built by Pack, and removes
 * it at the end. The other helpers work only inside Run, because they use the static state it sets
 * up. Time stands still until Frame advances it, so tests decide how long animations have run.
 */
using System.Numerics;
using System.Xml.Linq;
using Engine.Display;
using Engine.Graphics;
using Engine.Ui;
using RawInput = Engine.Display.InputEvent;

namespace Engine.Tests.Ui;

/// <summary>Opens a window in memory with simulated input and a UI package named "Test".</summary>
[Collection(nameof(EngineThread))]
public abstract class UITest
{
    /// <summary>
    /// Tests calculate with these sizes, gaps and positions, such as the title of a pressed button
    /// moving from y = 5 to 9. Changing them here changes the expected values there.
    /// </summary>
    const string Components = """
        <components>
          <component name="Button" class="button" size="100,40">
            <controller name="button" pages="up over down disabled"/>
            <image src="paper" size="100,40" follow="width height"/>
            <text name="title" at="5,5" size="90,30" follow="width">
              <gear controller="button" property="at" down="5,9"/>
            </text>
          </component>
          <component name="Field" size="200,30"><input name="input" size="200,30"/></component>
          <component name="Bar" class="scrollbar" size="10,100">
            <image name="bar" src="paper" size="10,100" follow="height"/>
            <image name="grip" src="paper" size="10,30"/>
          </component>
          <component name="Line" class="label" size="200,60">
            <image src="paper" size="200,60" follow="width height"/>
            <text name="title" at="5,5" size="190,40" autoSize="height" lead="height" follow="width"/>
          </component>
          <component name="Lines" size="200,200" opaque="false">
            <list name="list" size="200,200" item="Line" lineGap="4" valign="bottom" overflow="scroll"/>
          </component>
          <component name="Menu" size="120,100">
            <list name="list" at="10,10" size="100,80" item="Button" follow="width height"/>
          </component>
          <component name="Wnd" size="400,300">
            <controller name="page" pages="one two"/>
            <component name="ok" src="Button" at="280,240" title="OK"/>
            <component name="field" src="Field" at="20,20"/>
            <list name="list" at="20,60" size="200,200" item="Button" overflow="scroll" verticalBar="Bar"/>
            <text name="hint" text="first">
              <gear controller="page" property="text" two="second"/>
              <gear controller="page" property="alpha" two="0.5" tween="1"/>
            </text>
            <transition name="slide">
              <change target="ok" property="at" from="280,240" to="0,0" for="0.5" ease="linear"/>
              <change target="field" property="alpha" from="0" to="1" for="0.3" repeat="1"/>
              <hook at="0.25" label="half"/>
            </transition>
          </component>
        </components>
        """;

    protected static ManualTime Time { get; private set; } = null!;

    /// <summary>
    /// The cast holds because tests open no other kind of window. The property asks Screen each
    /// time, so it also finds a window opened later.
    /// </summary>
    protected static ScriptedWindow SimulatedWindow => (ScriptedWindow)Screen.Window;

    protected static void Run(Action test) => EngineThread.Run(() =>
    {
        Time = new ManualTime(new DateTime(2026, 5, 1, 0, 0, 0, DateTimeKind.Utc));
        Clock.Source = Time;
        Screen.Open(new ScriptedWindow(1280, 720, new NullGpu()));
        UIPackage.AddPackage(Pack(), LoadPaper);
        try
        {
            Frame();
            test();
        }
        finally
        {
            // This also runs after a failed assertion, so that the next test can register a
            // package of the same name.
            UIPackage.RemovePackage("Test");
        }
    });

    protected static byte[] Pack()
    {
        var writer = new PackageWriter("Test");
        writer.Add(new PackagePicture("paper", new Picture(8, 8, new byte[8 * 8 * 4]), new Margin(2, 2, 2, 2)));
        foreach (var component in XElement.Parse(Components).Elements())
            writer.Add(component);
        // Only the description is passed on. Textures come from LoadPaper instead.
        return writer.Write().Description;
    }

    protected static Texture? LoadPaper(string package, string name, string extension, Type type, out DestroyMethod destroyMethod)
    {
        // The arguments are ignored: any request gets a new texture of the same size, without
        // pixel data.
        destroyMethod = DestroyMethod.Unload;
        return Screen.Gpu.CreateTexture(1024, 12, TextureKind.Color, TextureWrap.Clamp, smooth: true, []);
    }

    protected static void Frame(int count = 1, double seconds = 1 / 60.0)
    {
        for (int i = 0; i < count; i++)
        {
            // The clock moves first, so that the step already sees the new time. By default, 60
            // frames make up a second.
            Time.Advance(seconds);
            GameLoop.Step();
        }
    }

    protected static Window Open(bool modal = false)
    {
        var window = new Window { ContentPane = (GComponent)UIPackage.CreateObject("Test", "Wnd")!, Modal = modal };
        window.Show();
        Frame(20);
        return window;
    }

    protected static void Send(InputKind kind, Vector2 at)
    {
        // The event has been handled when this returns. Tests that need several events in one
        // frame queue them directly.
        SimulatedWindow.Enqueue(new RawInput(kind, at.X, at.Y, Code: 1, Clicks: 1));
        Frame();
    }

    protected static void Click(GObject target)
    {
        // The position is taken once, before the press. Whatever lies on top there receives the
        // events, which needn't be the target.
        var at = target.LocalToGlobal(target.Size / 2);
        Send(InputKind.PointerDown, at);
        Send(InputKind.PointerUp, at);
    }
}
