using System.Globalization;
using System.Numerics;
using Engine;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>Draws small portraits of players. Each is drawn only once, and saved with the preferences.</summary>
[ForScripts]
public static class Render3DImg
{
    const int Size = 128;
    const string PreferencePrefix = "RoleIcon_";
    const string Figure = "player_idles";

    /// <summary>Portraits are drawn here, far away from everything else.</summary>
    static readonly Vector3 studio = new(10000, 0, 0);

    /// <summary>Half the height of the portrait, which shows head and shoulders.</summary>
    const float HalfHeight = 1.2f;

    /// <summary>The height of the portrait's middle above the feet.</summary>
    const float Middle = 2.6f;

    static Camera? portraitCamera;

    /// <param name="key">The appearance as text, see <see cref="UtilFunc.AvatarInfo.ToIcon"/>.</param>
    /// <param name="call">Called with the portrait before this method returns.</param>
    public static void GetRoleIconByKey(string key, Action<Texture> call)
    {
        string name = PreferencePrefix + key;
        if (Read(Preferences.GetText(name), name) is not { } picture)
        {
            picture = Draw(UtilFunc.AvatarInfo.Parse(key));
            SaveRoleIcon(key, Convert.ToBase64String(picture.ToPng()));
        }
        call(picture.ToTexture(Screen.Gpu, smooth: false));
    }

    /// <summary>An image file as a texture of its own size. Null if the file is damaged.</summary>
    public static Texture? Bytes2Texture(byte[] bytes, int width, int height) =>
        Picture.Decode(bytes, nameof(Bytes2Texture))?.ToTexture(Screen.Gpu, smooth: false);

    /// <returns>A PNG file.</returns>
    public static byte[] RenderTexture2Bytes(Texture rt) => Picture.Read(Screen.Gpu, rt, new Box(0, 0, rt.Width, rt.Height)).ToPng();

    public static void SaveRoleIcon(string key, string value) => Preferences.Set(PreferencePrefix + key, value);

    /// <param name="format">The format of each byte, such as "x2".</param>
    public static string ToHexString(byte[] bytes, string format) =>
        string.Concat(bytes.Select(value => value.ToString(format, CultureInfo.InvariantCulture)));

    /// <returns>Null if there is no saved portrait, or if the portrait is damaged and must be drawn again.</returns>
    static Picture? Read(string saved, string name)
    {
        byte[] file = new byte[saved.Length];
        if (saved.Length > 0 && Convert.TryFromBase64String(saved, file, out int length))
            return Picture.Decode(file.AsSpan(0, length), name);
        if (saved.Length > 0)
            Log.Warning($"The portrait {name} is damaged and is drawn again");
        return null;
    }

    static Picture Draw(UtilFunc.AvatarInfo avatar)
    {
        var figure = AnimationManager.Instance.GetJAnimGoByAsset(Figure, bLoadAsync: false, bIsUI: true);
        using var target = Screen.Gpu.CreateTexture(Size, Size, TextureKind.DepthTarget, TextureWrap.Clamp, smooth: false, []);
        try
        {
            UtilFunc.ChangeRoleAvatar(figure.Get<JAnimRender>(), avatar);
            figure.Transform.Position = studio - Middle * Vector3.UnitY;
            var camera = portraitCamera is { Alive: true } ? portraitCamera : portraitCamera = MakeCamera();
            camera.RenderTo(target);
            return Picture.Read(Screen.Gpu, target, new Box(0, 0, Size, Size));
        }
        finally
        {
            figure.DestroyNow();
        }
    }

    /// <summary>This camera is disabled: it only draws on request.</summary>
    static Camera MakeCamera()
    {
        var camera = new SceneObject("RoleIconCamera") { Persistent = true }.Add<Camera>();
        (camera.Clear, camera.Background, camera.Enabled) = (ClearMode.Color, Color.Clear, false);
        (camera.Orthographic, camera.OrthographicSize, camera.Far) = (true, HalfHeight, 20);
        camera.Transform.Position = studio - 10 * Vector3.UnitZ;
        return camera;
    }
}
