/*
 * Checks that image files are decoded to the right RGBA bytes and that damaged ones are reported
 * instead of crashing the caller. PNG must survive a round trip exactly, while JPEG, WebP and ASTC
 * are compared within a tolerance. The ASTC decoder is also called directly with random data.
 */
using Engine.Graphics;
using SkiaSharp;

namespace Engine.Tests.Graphics;

public sealed class PictureTests
{
    [Fact]
    public void Png_KeepsColorsOfTransparentPixels()
    {
        // Includes colors with an alpha of 0, 1 and 3. They would be lost if the colors were
        // multiplied by alpha on the way.
        byte[] pixels = [10, 20, 30, 0, 255, 1, 2, 3, 200, 100, 50, 128, 9, 8, 7, 255, 0, 0, 0, 0, 255, 255, 255, 1];
        var read = Picture.Decode(new Picture(3, 2, pixels).ToPng(), "test")!;
        Assert.Equal((3, 2), (read.Width, read.Height));
        Assert.Equal(pixels, read.Pixels);
    }

    [Theory]
    [InlineData(SKEncodedImageFormat.Jpeg)]
    [InlineData(SKEncodedImageFormat.Webp)]
    public void JpegAndWebp_CanBeDecoded(SKEncodedImageFormat format)
    {
        using var bitmap = new SKBitmap(16, 8);
        bitmap.Erase(new SKColor(200, 100, 50));
        using var file = bitmap.Encode(format, 95);
        var read = Picture.Decode(file.ToArray(), "test")!;
        Assert.Equal((16, 8), (read.Width, read.Height));
        // Compression changes the values slightly. Red is 200 and blue is 50, so swapped channels
        // would fail despite the tolerance.
        Assert.InRange(read.Pixels[0], 195, 205);
        Assert.InRange(read.Pixels[2], 45, 55);
    }

    /// <summary>Both files contain the same image. The reference program has converted the ASTC file to the PNG.</summary>
    [Fact]
    public void AstcFile_MatchesTheReferenceImage()
    {
        byte[] file = Read("smile.astc");
        var expected = Picture.Decode(Read("smile.png"), "smile.png")!;
        byte[] pixels = AstcDecoder.Decode(file, expected.Width, expected.Height);
        for (int i = 0; i < pixels.Length; i++)
            Assert.InRange(pixels[i], expected.Pixels[i] - 1, expected.Pixels[i] + 1);

        // The size isn't taken from the file, so one that doesn't match its data must be rejected.
        Assert.Throws<InvalidDataException>(() => AstcDecoder.Decode(file, expected.Width + 1, expected.Height));
        // The fixed seed makes a failure repeatable. Random blocks may decode to any pixels, but
        // an exception fails the test.
        var random = new Random(1);
        for (int i = 0; i < 1000; i++)
        {
            random.NextBytes(file);
            AstcDecoder.Decode(file, expected.Width, expected.Height);
        }

        static byte[] Read(string name) =>
            File.ReadAllBytes(Path.Combine(PictureCheck.Repository, "tests/Engine.Tests/Graphics", name));
    }

    [Fact]
    public void DamagedImage_IsReportedByName()
    {
        byte[] png = new Picture(64, 64, new byte[64 * 64 * 4]).ToPng();
        byte[] broken = (byte[])png.Clone();
        // A PNG ends with a chunk of 12 bytes, preceded by a checksum of 4 bytes. This position is
        // in front of both and damages the data itself.
        broken[^20] ^= 0xFF;
        // In order: an empty file, one that is no image, one cut off near its start, one cut in
        // half, and one with a changed byte.
        byte[][] files = [[], [1, 2, 3], png[..20], png[..(png.Length / 2)], broken];
        foreach (byte[] file in files)
        {
            using var lines = new CapturedLog();
            Assert.Null(Picture.Decode(file, "meadow.png"));
            // A damaged file must cause exactly one message, so each round has its own log.
            Assert.Single(lines, line => line.Contains("meadow.png"));
        }
    }
}
