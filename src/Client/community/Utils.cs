using System.Text;
using Engine;
using Engine.Kit;
using Engine.Scenes;
using Engine.Scripting;
using Engine.Ui;

namespace Game;

/// <summary>Pictures, buttons and values of the panel's scripts.</summary>
[NotReplaceable]
public static class Utils
{
    /// <param name="spriteName">A picture of the panel's, without its ending.</param>
    /// <param name="index">Which one of the folder with that name; -1: it is a picture itself.</param>
    public static void ChangeSprite(SceneObject target, string spriteName, int index)
    {
        string file = index < 0 ? $"{spriteName}.png" : $"{spriteName}/{index}.png";
        if (target.Get<Image>() != null && LuaHelper.LoadTextureFromFile(file) is { } texture)
            ChangeSprite(target, new UITexture(texture));
    }

    /// <summary>What shows no picture stays as it is.</summary>
    public static void ChangeSprite(SceneObject target, UITexture sprite) => target.Get<Image>()?.Texture = sprite;

    /// <summary>Keeps a value of a script's: a text, a number, or a table of such.</summary>
    public static void Serialize(string path, object? value) => FileIO.WriteAllText(path, Json("encode").Call<string>(value)!);

    /// <param name="kept">The path of a file, or the bytes of one that holds a table: scripts have one type for both.</param>
    /// <returns>None when there is no such file.</returns>
    public static object? Deserialize(string? kept)
    {
        if (string.IsNullOrEmpty(kept))
            Log.Error("Byte Missing.");
        else if (FileIO.FileExists(kept))
            return Json("decode").Call<object>(FileIO.ReadAllText(kept));
        else if (kept[0] is '{' or '[')
            return Json("decode").Call<object>(kept);
        else
            Log.Error($"File : {kept} Missing.");
        return null;
    }

    /// <summary>It can still be clicked.</summary>
    public static void ImageToGray(Button button) => button.Grey = true;

    public static void ImageToColored(Button button) => button.Grey = false;

    /// <returns>32 small hexadecimal digits.</returns>
    public static string MD5Encrypt(string text) => MD5EncryptByBytes(Encoding.UTF8.GetBytes(text));

    /// <inheritdoc cref="MD5Encrypt"/>
    public static string MD5EncryptByBytes(byte[] bytes) => PanelFiles.DigestOf(bytes);

    static LuaFunction Json(string name) => (LuaFunction)SDKManager.Instance.LuaDoString($"return require('rapidjson').{name}")[0]!;
}
