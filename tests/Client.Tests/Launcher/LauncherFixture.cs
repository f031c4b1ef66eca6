/*
 * Runs the launcher without a real display, so that tests can step it, press keys and read its
 * dialog. Pack prepares content folders, and the constructor opens the window, points the launcher
 * at the update server, registers the scenes and starts it. The screen, the scenes and the world
 * are static, so only one fixture can be in use at a time.
 */
using System.Text;
using Engine;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Servers;

namespace Game.Tests;

/// <summary>The launcher in a window, with an installed game and a server for updates.</summary>
sealed class LauncherFixture : IDisposable
{
    /// <summary>
    /// Short texts with the placeholders in plain view, so that a test can tell from Message which
    /// text was shown with which values.
    /// </summary>
    const string Texts = """
        <resources>
          <string name="new_source_version_toast">new {0}, {1} MB</string>
          <string name="new_apk_version_toast">program {0}, {1} MB</string>
          <string name="update_error_1">{0} ({1})</string>
          <string name="error_type_net_timeout">silence</string>
          <string name="error_type_device_hasno_space">full</string>
          <string name="folder_refuses">closed: {0}</string>
          <string name="new_apk_is_here">here: {0}</string>
          <string name="confirm">yes</string>
          <string name="cancel">no</string>
        </resources>
        """;

    readonly ScriptedWindow window = new(1280, 720, new NullGpu());

    /// <param name="host">The update server's address.</param>
    public LauncherFixture(string host)
    {
        Screen.Open(window);
        Screen.TargetFrameRate = 0;
        (UpdateServices.Release, UpdateServices.PlainHttp) = (host, true);
        // The game's scene is empty here. Reaching it only changes the current scene, which is
        // what InGame checks.
        SceneLoader.Register(GameStart.SceneName, static () => { });
        Launcher.RegisterScene();
        Start();
    }

    /// <summary>The text of the launcher's dialog, or null if it is closed.</summary>
    public static string? Message => World.Find("PopWindow/Info")?.Get<Engine.Kit.Label>()?.Text;

    public static bool InGame => SceneLoader.Current == GameStart.SceneName;

    public static string Version => PlatformManager.Instance.GetVersion();

    /// <summary>Writes a content folder, as the packer does.</summary>
    public static string Pack(string folder, string version, params (string Name, string Text)[] files)
    {
        var list = new FileList { Version = version };
        foreach (var (name, text) in files)
        {
            byte[] content = Encoding.UTF8.GetBytes(text);
            AssetFolders.PutFile(folder, name, content);
            // The entry is computed from the same bytes that were written, so the list matches the
            // folder.
            list.Files[name] = FileEntry.Of(content);
        }
        // The list and the three files below are written, but not listed themselves.
        AssetFolders.PutFile(folder, FileList.Packaged, Encoding.UTF8.GetBytes(Engine.Json.Write(list)));
        AssetFolders.PutFile(folder, "AppLocalVer.txt", "1.11.0.0"u8.ToArray());
        AssetFolders.PutFile(folder, "resource_version.txt", Encoding.UTF8.GetBytes(version));
        AssetFolders.PutFile(folder, "Language/english.xml", Encoding.UTF8.GetBytes(Texts));
        return folder;
    }

    public static string HostOf(UpdateService service) => new Uri(service.Url).Authority;

    /// <summary>Starts or restarts the launcher.</summary>
    public void Start()
    {
        SceneLoader.Load(Launcher.SceneName);
        GameLoop.Step();
    }

    public void Until(Func<bool> condition) => Headless.StepUntil(condition);

    /// <summary>Presses Enter, because the first button has the focus.</summary>
    public void Confirm() => Press(Key.Enter);

    /// <summary>Presses a key and holds it down.</summary>
    public void Press(Key key)
    {
        // No KeyUp follows, and the step lets the launcher handle the key before this returns.
        window.Enqueue(new InputEvent(InputKind.KeyDown, Code: (int)key));
        GameLoop.Step();
    }

    public void Dispose()
    {
        // The world is cleared while the screen is still open.
        World.Clear();
        Screen.Close();
    }
}
