using Engine.Display;

namespace Game;

/// <summary>For scripts that let the player take a text elsewhere.</summary>
[ForScripts]
public static class ClipboardTool
{
    public static void CopyToClipboard(string text) => Screen.Window.Clipboard = text;
}
