using System.Text.RegularExpressions;
using Engine;
using Engine.Display;
using Engine.Graphics;
using Engine.Kit;
using Engine.Scenes;
using Engine.Scripting;
using Engine.Ui;

namespace Game;

/// <summary>Helpers for the scripts of the community panel.</summary>
[NotReplaceable]
public static partial class LuaHelper
{
    /// <summary>The object keeps its position in the world.</summary>
    public static void SetParent(SceneObject target, Transform parent) => target.Transform.SetParent(parent);

    public static LuaTable CreateLuaTable() => (LuaTable)SDKManager.Instance.LuaDoString("return {}")[0]!;

    public static LuaTable CreateLuaTable(Dictionary<string, string> values)
    {
        var table = CreateLuaTable();
        foreach (var (key, value) in values)
            table[key] = value;
        return table;
    }

    /// <summary>The texture is disposed when the panel closes.</summary>
    /// <returns>Null if the file isn't an image.</returns>
    public static Texture? LoadTextureFromFile(string path) => CreateTexture(Picture.Decode(FileIO.ReadAllBytes(path), path));

    /// <summary>Loads an ASTC image with blocks of 8 x 8 pixels and without a header.</summary>
    public static Texture? LoadTextureFromFileASTC(string path, int width, int height) =>
        LoadTextureFromByteASTC(FileIO.ReadAllBytes(path), width, height);

    /// <inheritdoc cref="LoadTextureFromFileASTC"/>
    public static Texture? LoadTextureFromByteASTC(byte[] bytes, int width, int height) =>
        CreateTexture(new Picture(width, height, AstcDecoder.Decode(bytes, width, height)));

    /// <summary>Works with all graphics cards, because the images are decoded when they are loaded.</summary>
    public static bool isSupportASTC() => true;

    /// <summary>Removes the click listeners of all buttons in the object.</summary>
    public static void RemoveAllListeners(SceneObject target)
    {
        var buttons = new List<Button>();
        target.CollectInChildren(buttons);
        foreach (var button in buttons)
            button.RemoveListeners();
    }

    public static string ReadAllText(string path) => FileIO.ReadAllText(path);

    public static bool IsDestroyed(object? target) =>
        target is null or SceneObject { Alive: false } or Component { Alive: false } or Texture { Alive: false }
            or UITexture { Native: null };

    /// <param name="item">The component or object that shows the image.</param>
    /// <param name="force">Whether to destroy the image even if it is still shown.</param>
    /// <returns>Whether the image was destroyed.</returns>
    public static bool DestoryUnusedSprite(UITexture? sprite, object? item, bool force)
    {
        if (!force && !IsDestroyed(item))
            return false;
        sprite?.Native?.Dispose();
        return true;
    }

    /// <returns>False if there was no image to destroy.</returns>
    public static bool DestorySprite(UITexture? sprite)
    {
        if (sprite?.Native is not { } texture)
        {
            Log.Error("[ZorvathSDK] There is no image to destroy");
            return false;
        }
        texture.Dispose();
        return true;
    }

    /// <summary>Opens a web page outside the game.</summary>
    public static void OpenURL(string url) => PlatformManager.Instance.OpenWebView(url);

    /// <summary>Removes emoji, and other symbols that many fonts lack.</summary>
    public static string FilterEmoji(string text) => Emoji().Replace(text, "");

    internal static Texture? CreateTexture(Picture? picture)
    {
        var texture = picture?.ToTexture(Screen.Gpu);
        if (texture != null)
            SDKManager.Instance.DisposeOnClose(texture);
        return texture;
    }

    [GeneratedRegex(@"[\p{Cs}\p{Co}\uFE0F\u270C\u263A\u2654-\u265D]")]
    private static partial Regex Emoji();
}
