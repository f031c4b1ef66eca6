using System.Text.RegularExpressions;
using Engine;
using Engine.Display;
using Engine.Graphics;
using Engine.Kit;
using Engine.Scenes;
using Engine.Scripting;
using Engine.Ui;

namespace Game;

/// <summary>What the panel's scripts would find hard to do themselves with objects, pictures and texts.</summary>
[NotReplaceable]
public static partial class LuaHelper
{
    /// <summary>It stays where it is.</summary>
    public static void SetParent(SceneObject target, Transform parent) => target.Transform.SetParent(parent);

    public static LuaTable CreateLuaTable() => (LuaTable)SDKManager.Instance.LuaDoString("return {}")[0]!;

    public static LuaTable CreateLuaTable(Dictionary<string, string> values)
    {
        var table = CreateLuaTable();
        foreach (var (key, value) in values)
            table[key] = value;
        return table;
    }

    /// <summary>It lasts until the panel closes.</summary>
    /// <returns>None when the file is no picture.</returns>
    public static Texture? LoadTextureFromFile(string path) => Keep(Picture.Decode(FileIO.ReadAllBytes(path), path));

    /// <summary>Reads a picture that is compressed in blocks of 8 x 8 pixels, without a header.</summary>
    public static Texture? LoadTextureFromFileASTC(string path, int width, int height) =>
        LoadTextureFromByteASTC(FileIO.ReadAllBytes(path), width, height);

    /// <inheritdoc cref="LoadTextureFromFileASTC"/>
    public static Texture? LoadTextureFromByteASTC(byte[] bytes, int width, int height) =>
        Keep(new Picture(width, height, AstcDecoder.Decode(bytes, width, height)));

    /// <summary>The graphics needn't know it: such pictures are unpacked when they are loaded.</summary>
    public static bool isSupportASTC() => true;

    /// <summary>Nobody hears any more when a button in it is clicked.</summary>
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

    /// <param name="item">What shows the picture.</param>
    /// <param name="force">Even if it is shown.</param>
    /// <returns>Whether it was destroyed.</returns>
    public static bool DestoryUnusedSprite(UITexture? sprite, object? item, bool force)
    {
        if (!force && !IsDestroyed(item))
            return false;
        sprite?.Native?.Dispose();
        return true;
    }

    /// <returns>Whether there was anything to destroy.</returns>
    public static bool DestorySprite(UITexture? sprite)
    {
        if (sprite?.Native is not { } texture)
        {
            Log.Error("[ZorvathSDK] There is no picture to destroy");
            return false;
        }
        texture.Dispose();
        return true;
    }

    /// <summary>Opens a web page beside the game.</summary>
    public static void OpenURL(string url) => PlatformManager.Instance.OpenWebView(url);

    /// <summary>Leaves out small pictures, and signs that many fonts lack.</summary>
    public static string FilterEmoji(string text) => Emoji().Replace(text, "");

    internal static Texture? Keep(Picture? picture)
    {
        var texture = picture?.ToTexture(Screen.Gpu);
        if (texture != null)
            SDKManager.Instance.Keep(texture);
        return texture;
    }

    [GeneratedRegex(@"[\p{Cs}\p{Co}\uFE0F\u270C\u263A\u2654-\u265D]")]
    private static partial Regex Emoji();
}
