/*
 * Measures how long a window and a map take to open or to stay on screen, and what they allocate.
 * The first measurement builds a package in memory, with a button and a window made of 20 such
 * buttons, and all later ones reuse it. Open and WithMap put their object on the root and run one
 * frame before they hand over, so the idle budgets don't count the work of the first frame. Each
 * measurement disposes of its object, so that the next doesn't pay for it.
 */
using System.Numerics;
using System.Xml.Linq;
using Engine;
using Engine.Display;
using Engine.Graphics;
using Engine.Ui;
using Game;

namespace Bench;

/// <summary>A window with 100 objects: 20 buttons with four parts each.</summary>
static class Window
{
    /// <summary>
    /// Each button counts as five objects, itself and its image, loader, graph and text: 20 * 5 =
    /// 100.
    /// </summary>
    const int Buttons = 20;
    const int Icons = 1000;
    const int IconsPerRow = 40;

    /// <summary>Adds the package with the window when the value is first read.</summary>
    static readonly Lazy<bool> package = new(AddPackage);

    public static readonly Budget[] Budgets =
    [
        new("window: 100 objects opened and closed, package loaded", "ms", () => Budget.Milliseconds(OpenAndClose)),
        new("window: 100 idle objects, allocated per frame", 0, "B", MeasureIdle),
        new("window: an idle map with 1,000 icons, per frame", "ms", () => WithMap(static () => Budget.Milliseconds(GameLoop.Step))),
        new("window: an idle map with 1,000 icons, allocated", 0, "B", () => WithMap(static () => Budget.Bytes(GameLoop.Step))),
    ];

    static bool AddPackage()
    {
        Screen.TargetFrameRate = 0;
        var writer = new PackageWriter("Bench");
        writer.Add(new PackagePicture("paper", new Picture(16, 16, new byte[16 * 16 * 4]), new Margin(4, 4, 4, 4)));
        writer.Add(XElement.Parse("""
            <component name="Button" class="button" size="100,40">
              <controller name="button" pages="up over down"/>
              <image src="paper" size="100,40" follow="width height"/>
              <loader name="icon" size="20,20"/>
              <graph shape="rectangle" size="4,4"/>
              <text name="title" at="25,5" size="70,30" bold="true"/>
            </component>
            """));
        var window = new XElement("component", new XAttribute("name", "Window"), new XAttribute("size", "600,400"));
        for (int i = 0; i < Buttons; i++)
        {
            // Lays the buttons out in rows of five: button 7 is at 7 % 5 * 110 = 220 and 7 / 5 *
            // 50 = 50. The last one ends at 540,190, within the window's 600,400.
            window.Add(new XElement(
                "component", new XAttribute("src", "Button"), new XAttribute("title", $"Button {i}"),
                new XAttribute("at", $"{i % 5 * 110},{i / 5 * 50}")));
        }
        writer.Add(window);
        return UIPackage.AddPackage(writer.Write().Description, LoadPaper) != null;
    }

    /// <summary>Returns an empty texture instead of the package's images.</summary>
    static Texture? LoadPaper(string name, string file, string extension, Type type, out DestroyMethod destroyMethod)
    {
        // No argument is read, which is why WithMap can call this with empty strings.
        destroyMethod = DestroyMethod.Unload;
        return Screen.Gpu.CreateTexture(1024, 20, TextureKind.Color, TextureWrap.Clamp, smooth: true, []);
    }

    static GObject Open()
    {
        // The lazy value runs AddPackage once, however many windows are opened. Its result doesn't
        // matter here, only that the package exists before CreateObject looks for "Bench" and
        // "Window", the names given in AddPackage.
        _ = package.Value;
        var window = UIPackage.CreateObject("Bench", "Window")!;
        GRoot.Instance.AddChild(window);
        GameLoop.Step();
        return window;
    }

    static void OpenAndClose() => Open().Dispose();

    static double WithMap(Func<double> measure)
    {
        // The map takes nothing from the package, but AddPackage also sets the target frame rate,
        // which has to be the same for all measurements.
        _ = package.Value;
        var corners = new LinkedList<GMinimapImage.MeshInfo>();
        for (int icon = 0; icon < Icons; icon++)
        {
            // Places 40 icons in a row, 16 apart, and the rows 14 apart: icon 41 is at 16,14. Each
            // icon adds its four corners, 12 apart, so the list ends up with 4,000 entries.
            int left = icon % IconsPerRow * 16, top = icon / IconsPerRow * 14;
            foreach (var (x, y) in new[] { (left, top), (left + 12, top), (left, top + 12), (left + 12, top + 12) })
            {
                var corner = new GMinimapImage.MeshInfo();
                corner.SetArgs(pos: Vector2.Zero, x, y, u: 0, v: 0, priority: 0);
                corners.AddLast(corner);
            }
        }
        using var map = new GMinimapImage
        {
            Size = new Vector2(2048), Texture = new UITexture(LoadPaper("", "", "", typeof(Texture), out _)), customMeshInfo = corners,
        };
        GRoot.Instance.AddChild(map);
        GameLoop.Step();
        // The map is disposed of only after this returns, so it is on screen during the whole
        // measurement.
        return measure();
    }

    static double MeasureIdle()
    {
        using var window = Open();
        return Budget.Bytes(GameLoop.Step);
    }
}
