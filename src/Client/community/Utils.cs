using System.Text;
using Engine;
using Engine.Kit;
using Engine.Scenes;
using Engine.Ui;

namespace Game;

/// <summary>Helpers for the images, buttons and saved values of the panel's scripts.</summary>
[NotReplaceable]
public static class Utils
{
    /// <param name="spriteName">The path of an image without its extension, or a folder of images.</param>
    /// <param name="index">
    /// The number of the image in the folder, or -1 if <paramref name="spriteName"/> is the image itself.
    /// </param>
    public static void ChangeSprite(SceneObject target, string spriteName, int index)
    {
        string file = index < 0 ? $"{spriteName}.png" : $"{spriteName}/{index}.png";
        if (target.Get<Image>() != null && LuaHelper.LoadTextureFromFile(file) is { } texture)
            ChangeSprite(target, new UITexture(texture));
    }

    /// <summary>Does nothing if the object has no image component.</summary>
    public static void ChangeSprite(SceneObject target, UITexture sprite) => target.Get<Image>()?.Texture = sprite;

    /// <summary>Saves a text, a number, a boolean, or a table of these.</summary>
    public static void Serialize(string path, object? value) => FileIO.WriteAllText(path, SavedValue.Write(value));

    /// <param name="saved">The path of a saved file, or the saved text itself.</param>
    /// <returns>Null if there is no such file.</returns>
    public static object? Deserialize(string? saved)
    {
        if (string.IsNullOrEmpty(saved))
            Log.Error("Byte Missing.");
        else if (FileIO.FileExists(saved))
            return SavedValue.Read(FileIO.ReadAllText(saved));
        else if (saved[0] == '[')
            return SavedValue.Read(saved);
        else
            Log.Error($"File : {saved} Missing.");
        return null;
    }

    /// <summary>The button can still be clicked.</summary>
    public static void ImageToGray(Button button) => button.Grey = true;

    public static void ImageToColored(Button button) => button.Grey = false;

    /// <returns>32 lowercase hexadecimal digits.</returns>
    public static string MD5Encrypt(string text) => MD5EncryptByBytes(Encoding.UTF8.GetBytes(text));

    /// <inheritdoc cref="MD5Encrypt"/>
    public static string MD5EncryptByBytes(byte[] bytes) => PanelFiles.DigestOf(bytes);
}
