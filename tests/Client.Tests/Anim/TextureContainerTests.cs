/*
 * Tests the decoding of compressed textures, the choice of a size from a texture container, and
 * the tables that replace models and their animations. The pixels are computed by hand from one
 * small block, which the decoder tests and the container share.
 */
using Dxt;
using Engine.Display;
using Engine.Graphics;

namespace Game.Tests;

public sealed class TextureContainerTests
{
    /// <summary>Red, blue and the two colours between them. The last pixels of the block are outside the image.</summary>
    static readonly byte[] colors = [0x00, 0xF8, 0x1F, 0x00, 0b11_10_01_00, 0, 0, 0];

    [Fact]
    public void CompressedBlocks_AreDecoded()
    {
        byte[] pixels = new byte[4 * 4];
        DxtDecoder.DecompressDXT1(colors, width: 4, height: 1, pixels);
        // Pixels are written as blue, green, red, alpha. The lowest two bits belong to the first
        // pixel, so red comes first, and the third pixel is two thirds red: 170 and 85.
        Assert.Equal([0, 0, 255, 255, 255, 0, 0, 255, 85, 0, 170, 255, 170, 0, 85, 255], pixels);
        DxtDecoder.DecompressDXT3([0xF0, 0x84, 0, 0, 0, 0, 0, 0, .. colors], width: 4, height: 1, pixels);
        // Each alpha has four bits, the low half of a byte first: 0, 15, 4 and 8, times 17.
        Assert.Equal([0, 255, 68, 136], Alphas(pixels));
        DxtDecoder.DecompressDXT5([210, 0, 0b10_001_000, 0b1000, 0, 0, 0, 0, .. colors], width: 4, height: 1, pixels);
        // The first value is the larger one, so the steps are sevenths: 210 * 6 / 7 = 180 and 210
        // * 4 / 7 = 120.
        Assert.Equal([210, 0, 180, 120], Alphas(pixels));
        DxtDecoder.DecompressDXT5([0, 210, 0b11_001_000, 0b1110, 0, 0, 0, 0, .. colors], width: 4, height: 1, pixels);
        // With the smaller value first, the steps are fifths, 210 * 2 / 5 = 84, and index 7 means
        // 255.
        Assert.Equal([0, 210, 84, 255], Alphas(pixels));
        // Eight bytes are only half a block of this format.
        Assert.Throws<InvalidDataException>(() => DxtDecoder.DecompressDXT5(colors, width: 4, height: 1, pixels));
    }

    /// <summary>The file has four sizes: 2048 x 4 is too large, 0 x 4 is empty, 4 x 4 has too few bytes, and 4 x 1 is usable.</summary>
    [Fact]
    public void TextureContainer_UsesTheFirstUsableSize() => FreshClient.Run(static () =>
    {
        byte[] block = [0xFF, 0xFF, 0, 0, 0, 0, 0, 0, .. colors];
        // The data of the sizes follow each other with 1, 0, 3 and 16 bytes. Unusable sizes must
        // be skipped by their length, or the block would be read from the wrong place.
        byte[] file =
        [
            .. "JTEX"u8, 0x10, 0x80, 0, 0,
            0, 8, 4, 0, 0, 0, 1, 0, 0, 0, 0, 0, 4, 0, 0, 0, 0, 0, 0, 0, 4, 0, 4, 0, 0, 0, 3, 0, 0, 0, 4, 0, 1, 0, 0, 0, 16, 0, 0, 0,
            9, 1, 2, 3, .. block,
        ];
        Screen.Open(new ScriptedWindow(8, 8, new NullGpu()));
        var texture = JAnimLoader.LoadTexture2DFromWexaTex(new JAnimFileItem("picture", file, file.Length))!;
        Assert.Equal((4, 1), (texture.Width, texture.Height));
        // The texture has red first, unlike the decoder's output.
        Assert.Equal([255, 0, 0, 255], Picture.Read(texture.Gpu, texture, texture.Area).Pixels[..4]);
        Assert.Equal([TextureFormat.DXT1, TextureFormat.ARGB32, TextureFormat.ETC2_RGBA8],
            new[] { 0, 11, 18 }.Select(JAnimLoader.GetTextureFormat));
    });

    [Fact]
    public void ReplacedBuild_HasOtherAnimationNames()
    {
        string model = "oak";
        Assert.False(TempAnimationMapTableManager.Ins.CheckReplaceModelPath("oak", ref model));
        Assert.True(TempAnimationMapTableManager.Ins.CheckReplaceModelPath("evergreen_new", ref model));
        Assert.Equal("2006", model);
        var names = TempAnimationMapTableManager.Ins;
        Assert.Equal("normal_chop_level4", names.CheckReplaceModelAnimation("evergreen_new", "chop_tall"));
        // A name without a replacement is returned unchanged.
        Assert.Equal("idle", names.CheckReplaceModelAnimation("evergreen_new", "idle"));
    }

    static byte[] Alphas(byte[] pixels) => [pixels[3], pixels[7], pixels[11], pixels[15]];
}
