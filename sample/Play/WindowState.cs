/*
 * Keeps the window's size, maximized state and full-screen state in a JSON file in the persistent
 * folder. Save takes them from the live window, and Restore gets them back through Read and
 * applies them to the screen. A file error on either way ends as a warning in the log, so the game
 * goes on without the saved state.
 */
using System.Text;
using System.Text.Json;
using Engine;
using Engine.Display;

namespace Play;

/// <summary>How the game's window was left. It depends on the computer's screen, not on who plays.</summary>
public sealed record WindowState(int Width, int Height, bool Maximized, bool FullScreen)
{
    static string FilePath => Path.Combine(Folders.Persistent, "window.json");

    public static void Save()
    {
        var window = Screen.Window;
        var state = new WindowState(window.RestoredSize.Width, window.RestoredSize.Height, window.Maximized, window.FullScreen);
        try
        {
            SafeFile.Write(FilePath, Encoding.UTF8.GetBytes(Json.Write(state)));
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Warning($"The size of the window can't be saved: {e.Message}");
        }
    }

    public static void Restore()
    {
        // A missing or unreadable file gives null, and a width or height of 0 or less fails the
        // pattern as well. In each case the window stays as it is.
        if (Read() is not { Width: > 0, Height: > 0 } state)
            return;
        // The player may have used a larger display.
        if (Screen.HasRoom(state.Width, state.Height))
            Screen.SetSize(state.Width, state.Height);
        if (state.Maximized)
            Screen.Window.Maximized = true;
        Screen.FullScreen = state.FullScreen;
    }

    static WindowState? Read()
    {
        try
        {
            return File.Exists(FilePath) ? Json.Read<WindowState>(File.ReadAllText(FilePath)) : null;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or JsonException)
        {
            Log.Warning($"The size of the window can't be read: {e.Message}");
            return null;
        }
    }
}
