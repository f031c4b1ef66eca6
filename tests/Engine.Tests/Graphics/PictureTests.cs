using Engine.Graphics;
using SkiaSharp;

namespace Engine.Tests.Graphics;

public sealed class PictureTests
{
    [Fact]
    public void APngKeepsEveryPixelEvenUnseenColors()
    {
        byte[] pixels = [10, 20, 30, 0, 255, 1, 2, 3, 200, 100, 50, 128, 9, 8, 7, 255, 0, 0, 0, 0, 255, 255, 255, 1];
        var read = Picture.Decode(new Picture(3, 2, pixels).ToPng(), "test")!;
        Assert.Equal((3, 2), (read.Width, read.Height));
        Assert.Equal(pixels, read.Pixels);
    }

    [Theory]
    [InlineData(SKEncodedImageFormat.Jpeg)]
    [InlineData(SKEncodedImageFormat.Webp)]
    public void OtherFormatsAreReadToo(SKEncodedImageFormat format)
    {
        using var bitmap = new SKBitmap(16, 8);
        bitmap.Erase(new SKColor(200, 100, 50));
        using var file = bitmap.Encode(format, 95);
        var read = Picture.Decode(file.ToArray(), "test")!;
        Assert.Equal((16, 8), (read.Width, read.Height));
        Assert.InRange(read.Pixels[0], 195, 205);
        Assert.InRange(read.Pixels[2], 45, 55);
    }

    [Fact]
    public void ADamagedPictureIsALineInTheLogAndNothingElse()
    {
        byte[] png = new Picture(64, 64, new byte[64 * 64 * 4]).ToPng();
        byte[] broken = (byte[])png.Clone();
        broken[^20] ^= 0xFF;
        byte[][] files = [[], [1, 2, 3], png[..20], png[..(png.Length / 2)], broken];
        foreach (byte[] file in files)
        {
            using var lines = new HeardLog();
            Assert.Null(Picture.Decode(file, "meadow.png"));
            Assert.Single(lines, line => line.Contains("meadow.png"));
        }
    }
}
