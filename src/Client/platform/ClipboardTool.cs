using Engine.Display;

namespace Game;

/// <summary>Lets scripts copy a text to the clipboard.</summary>
[ForScripts]
public static class ClipboardTool
{
    public static void CopyToClipboard(string text) => Screen.Window.Clipboard = text;
}
