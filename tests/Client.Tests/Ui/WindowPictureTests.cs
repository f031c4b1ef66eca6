/*
 * Compares a picture of each window that has example data with a stored one. The script folder
 * determines the windows; one Window scene is opened and then given each name as its subject.
 * Errors in the log fail the test even if the pictures match.
 */
using System.Collections.Concurrent;
using Engine;
using Engine.Tests;
using Play.Scenes;

namespace Game.Tests;

public sealed class WindowPictureTests
{
    const string Ending = "Example.lua";

    /// <summary>Finds all windows automatically, including new ones.</summary>
    [Fact]
    public void WindowsWithExampleData_LookAsStored() => FreshClient.Run(static () => PictureCheck.Offscreen(1280, 720, static () =>
    {
        var scripts = new DirectoryInfo(Path.Combine(PictureCheck.Repository, "sample", "Content", "scripts", "Wnd"));
        // "BagWndExample.lua", for example, becomes "BagWnd"; sorting makes the order independent
        // of the file system.
        var windows = scripts.GetFiles("*Wnd" + Ending).Select(file => file.Name[..^Ending.Length]).Order().ToArray();
        Assert.NotEmpty(windows);
        var scene = new Window { Subject = windows[0] };
        scene.Open();
        // Concurrent, because other threads may write to the log.
        var errors = new ConcurrentQueue<string>();
        Log.Written += (level, line) =>
        {
            if (level == LogLevel.Error)
                errors.Enqueue(line);
        };
        try
        {
            // Multiple runs the remaining checks after a failure, so one run reports all windows
            // that differ.
            Assert.Multiple([.. windows.Select(window => (Action)(() => Check(scene, window)))]);
            Assert.Empty(errors);
        }
        finally
        {
            scene.Close();
        }
    }));

    [Fact]
    public void ComponentWithoutAScript_IsShownToo() => FreshClient.Run(static () => PictureCheck.Offscreen(1280, 720, static () =>
    {
        var scene = new Window { Subject = "Common/ComboBox" };
        scene.Open();
        // "Common/ComboBox" names a package and a component, which is shown in a plain LuaWindow.
        Assert.Equal("ComboBox", Assert.Single(Engine.Ui.GRoot.Instance.Children.OfType<LuaWindow>()).ContentPane!.PackageItem!.Name);
        scene.Close();
    }));

    /// <summary>Waits until all images are loaded and all animations have ended.</summary>
    static void Check(Window scene, string window)
    {
        const int Frames = 30;
        scene.Subject = window;
        scene.ShowSubject();
        PictureCheck.Compare(PictureCheck.TakePicture(Frames), window);
    }
}
