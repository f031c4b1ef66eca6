/*
 * Reads the arguments of the scene command, then lists the scenes or shows one. Run parses the
 * words and looks the name up, and Show opens the screen, runs the scene and closes both again.
 * With a screenshot file, Save steps through a fixed number of frames instead of waiting for the
 * window to close. Failures go through Fail, which gives exit code 1.
 */
using Engine;
using Engine.Display;
using Play.Tools;
using Scenes;

namespace Play;

/// <summary>Opens a test scene in a window, or saves a screenshot of it without a window.</summary>
static class SceneCommand
{
    /// <summary>Enough to load a scene and to start its animations.</summary>
    const int FramesBeforeShot = 30;

    /// <summary>
    /// Names must be unique across both sources, because ToDictionary throws on a duplicate, and
    /// then no scene can be opened.
    /// </summary>
    static readonly Dictionary<string, TestScene> scenes =
        TestScene.All.Concat(TestScene.In(typeof(SceneCommand).Assembly)).ToDictionary();

    public static int Run(string[] arguments)
    {
        string? name = null;
        string subject = ""; // what the scene shows, such as the name of a window
        string? screenshotFile = null;
        int width = 1280;
        int height = 720;
        for (int i = 0; i < arguments.Length; i++)
        {
            // Null after the last word. A final "--shot" without a file thus matches no case and
            // is reported as unknown.
            string? next = i + 1 < arguments.Length ? arguments[i + 1] : null;
            switch (arguments[i])
            {
                case "--shot" when next != null:
                    screenshotFile = next;
                    i++;
                    break;
                // "800x600" sets both numbers. "800x0" leaves a zero in height, which does no
                // harm, because the default case then ends the command.
                case "--size" when next?.Split('x') is [var w, var h]
                    && int.TryParse(w, out width) && int.TryParse(h, out height) && width > 0 && height > 0:
                    i++;
                    break;
                // The first plain word is the scene and the second its subject, as in "window
                // BagWnd". A third one is an error.
                case var word when name == null && !word.StartsWith('-'):
                    name = word;
                    break;
                case var word when subject.Length == 0 && !word.StartsWith('-'):
                    subject = word;
                    break;
                default:
                    return Fail($"Unknown argument: {arguments[i]}");
            }
        }
        if (name != null && scenes.TryGetValue(name, out var scene))
        {
            scene.Subject = subject;

            // Screenshots are in the system's language, whatever the player has chosen in the game.
            return screenshotFile == null
                ? Show(scene, width, height, screenshotFile)
                : SessionCommand.InNewFolder(() => Show(scene, width, height, screenshotFile));
        }
        if (name != null)
            return Fail($"Unknown scene: {name}. Run \"scene\" without a name to list all scenes.");
        // Reached whenever no name was given, even if there were options.
        foreach (string sceneName in scenes.Keys.Order())
            Console.WriteLine(sceneName);
        return 0;
    }

    static int Show(TestScene scene, int width, int height, string? screenshotFile)
    {
        try
        {
            Screen.Open(screenshotFile == null ? new SdlWindow(scene.Name, width, height) : SdlWindow.OpenOffscreen(width, height));
            Locale.ReadSystemSettings();
        }
        catch (DisplayException e)
        {
            return Fail(e.Message);
        }
        // The tool menu closes when the player has chosen another scene.
        for (var next = scene; next != null; next = (next as ToolMenu)?.Chosen)
        {
            next.Open();
            if (screenshotFile == null)
                PlayCommand.Run();
            else
                Save(screenshotFile);
            // The loop reads Chosen only after this call, so Close must not clear it.
            next.Close();
        }
        Screen.Close();
        return 0;
    }

    static void Save(string file)
    {
        // Takes 29 steps. The picture is requested before the 30th, which gives the request a
        // frame to be carried out in.
        for (int i = 1; i < FramesBeforeShot; i++)
            GameLoop.Step();
        Screen.TakeScreenshot(picture => File.WriteAllBytes(file, picture.ToPng()));
        GameLoop.Step();
    }

    static int Fail(string message)
    {
        Console.Error.WriteLine(message);
        return 1;
    }
}
