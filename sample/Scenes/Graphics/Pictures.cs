using Engine.Display;
using Engine.Graphics;

namespace Scenes;

/// <summary>
/// A small image that was written to a PNG file and read again: enlarged with sharp and smooth pixels, repeated, and without
/// transparency. Then a mask, which shaders read as red, and a damaged file, which is shown in white.
/// </summary>
public sealed class Pictures : TestScene
{
    readonly Rectangles rectangles = new();

    protected override void Build()
    {
        rectangles.Clear();
        var gpu = Screen.Gpu;
        byte[] file = Flower().ToPng();
        var flower = Picture.Decode(file, "flower")!;
        Show(0, flower.ToTexture(gpu, smooth: false), "Sprite");
        Show(1, flower.ToTexture(gpu), "Sprite");
        Show(2, flower.ToTexture(gpu, TextureWrap.Repeat), "Sprite", repeat: 3);
        Show(3, flower.ToTexture(gpu, smooth: false), "Copy");

        byte[] mask = [0, 64, 128, 192, 255];
        Show(4, gpu.CreateTexture(mask.Length, 1, TextureKind.Mask, TextureWrap.Clamp, smooth: false, mask), "Sprite");

        Show(5, Picture.Decode(file[..(file.Length / 2)], "half a flower")?.ToTexture(gpu), "Sprite");
    }

    protected override void Draw() => rectangles.Draw(Screen.Gpu, null, Screen.Area, new Color(0.6f, 0.7f, 0.62f));

    /// <summary>Draws a flower. Its transparent pixels are blue: the colour must be invisible, but PNG files must keep it.</summary>
    static Picture Flower()
    {
        const int size = 15;
        byte[] pixels = new byte[size * size * 4];
        for (int i = 0; i < size * size; i++)
        {
            float x = i % size - size / 2;
            float y = i / size - size / 2;
            float distance = MathF.Sqrt(x * x + y * y);
            bool petal = distance < 5 + 2.5f * MathF.Cos(5 * MathF.Atan2(x, -y));
            uint color = distance < 2 ? 0xFF30C0F0 : petal ? 0xFF5040D0 : 0x00FF8020;
            BitConverter.TryWriteBytes(pixels.AsSpan(i * 4), color);
        }
        return new Picture(size, size, pixels);
    }

    void Show(int cell, Texture? texture, string shader, float repeat = 1)
    {
        var material = new Material(Shaders.Find(shader));
        material.Values.Set("_MainTex", texture);
        rectangles.Add(new Box(20 + cell % 3 * 205, 20 + cell / 3 * 165, 190, 155), material, repeat: repeat);
    }
}
