/*
 * Checks the readers of animation and build files against files that SampleAnimal generates in
 * memory, along with the name hash and the encryption of files. The version tests compare the
 * values read with known ones. The damage tests shorten a file or overwrite a count, and expect
 * InvalidDataException instead of a wrong result or another exception. File and ShortestReadable
 * wrap the bytes for the readers.
 */
using System.Text;

namespace Game.Tests;

public sealed class AnimationFileTests
{
    /// <summary>
    /// Single characters show the rule: "a" hashes to its character code 97. "É" gives 201, its own
    /// code, and not 233, the code of "é", so it isn't converted to lower case. Null counts as an
    /// empty name.
    /// </summary>
    [Theory]
    [InlineData("abc", 807794786)]
    [InlineData("ABC", 807794786)]
    [InlineData("a", 97)]
    [InlineData("É", 201)]
    [InlineData("", 0)]
    [InlineData(null, 0)]
    public void Hash_IgnoresCase(string? name, uint hash) => Assert.Equal(hash, UtilHash.Hash(name));

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    public void Animations_AreReadInEveryVersion(uint version)
    {
        var anims = JAnimLoader.LoadAnim(File(SampleAnimal.Animations("beast", version)), new JAnims())!;
        Assert.Equal(["idle_loop", "idle_loop", "idle_loop", "run", "run", "run"], anims.mAnims.Select(anim => anim.mName));
        // Index 3 is the first "run", after the three "idle_loop" entries.
        var side = anims.mAnims[3];
        Assert.Equal(version == 1 ? 255 : 0b101, side.mFacingMask); // version 1 has no directions, so all of them apply
        Assert.Equal((UtilHash.Hash("beast"), 24, 8), (side.mRootSymbol, side.mFrameRate, side.mFrames.Count));
        var head = side.mFrames[5].elements[0];
        // The file stores hashes; GetString turns them back into text, so this also checks that
        // the names were read.
        Assert.Equal(("head", 1u), (UtilHash.GetString(head.mSymbolHash), head.mFrame));
        Assert.Equal(UtilHash.Hash("head_layer"), head.mFolderHash);
        // The first four values are an identity matrix, so the head is neither turned nor scaled,
        // just moved by (5, -130).
        Assert.Equal((1f, 0f, 0f, 1f, 5f, -130f), (head.a, head.b, head.c, head.d, head.tx, head.ty));

        // The description reader has to agree with the full reader on names, directions and root
        // symbols, in the same order.
        var descriptions = JAnimLoader.LoadAnimDesc(File(SampleAnimal.Animations("beast", version)), null)!;
        Assert.Equal(anims.mAnims.Select(anim => (anim.mName, anim.mFacingMask, anim.mRootSymbol, 120u)),
            descriptions.mAnims.Select(anim => (anim.mName, anim.mFacingMask, anim.mBank, anim.mNumFrames)));
    }

    [Theory]
    [InlineData(3)]
    [InlineData(4)]
    [InlineData(5)]
    public void Builds_AreReadInEveryVersion(uint version)
    {
        var rawBuild = JAnimLoader.LoadBuild(File(SampleAnimal.Build("beast", version)), null)!;
        var build = JAnimLoader.LoadBuild(rawBuild); // converts the images to rectangles
        Assert.Equal(("beast", "atlas-0.tex"), (build.mName, Assert.Single(build.mMaterialNames)));
        Assert.Equal(["body", "head"], build.mBuildSymbols.Select(symbol => UtilHash.GetString(symbol.mSymbolName)));
        var head = build.mBuildSymbols[1].mSymbolFrames[2]!;
        // Corners and texture coordinates correspond by index. The image is 100 wide and 100 high,
        // centred on x = 0 and reaching from y = 0 to -100, and it uses the right quarter of the
        // texture, from 0.75 to 1.
        Assert.Equal([new(-50, 0, 0), new(50, 0, 0), new(-50, -100, 0), new(50, -100, 0)], head.mVertList);
        Assert.Equal([new(0.75f, 0), new(1, 0), new(0.75f, 1), new(1, 1)], head.mUVList);
    }

    /// <summary>Only the names at the end of a file may be missing: its last 41 or 28 bytes.</summary>
    [Fact]
    public void IncompleteFile_IsRejected()
    {
        byte[] animations = SampleAnimal.Animations("beast", 3);
        byte[] build = SampleAnimal.Build("beast", 4);
        Assert.Equal(animations.Length - 41, ShortestReadable(animations, static file => JAnimLoader.LoadAnim(file, new JAnims())));
        Assert.Equal(build.Length - 28, ShortestReadable(build, static file => JAnimLoader.LoadBuild(file, null)));
    }

    /// <param name="offset">The position of a count in the file.</param>
    [Theory]
    [InlineData(16)]
    [InlineData(20)]
    [InlineData(42)]
    [InlineData(62)]
    public void InvalidCount_IsRejected(int offset)
    {
        // The first count is the largest signed integer, and the second is -1 if read as signed.
        // The third, 16,777,216, is positive either way, but would need at least that many bytes
        // of data.
        foreach (uint count in new[] { 0x7fffffffu, 0xffffffffu, 0x01000000u })
        {
            // A new file for each count, so that exactly one value in it is wrong.
            byte[] bytes = SampleAnimal.Animations("beast");
            BitConverter.TryWriteBytes(bytes.AsSpan(offset), count);
            Assert.Throws<InvalidDataException>(() => JAnimLoader.LoadAnim(File(bytes), new JAnims()));
            Assert.Throws<InvalidDataException>(() => JAnimLoader.LoadAnimDesc(File(bytes), null));
        }
    }

    /// <param name="length">0 for the whole file.</param>
    [Theory]
    [InlineData("0123456789abcdef", 0, 8)]
    [InlineData("0123456789abcdef0", 0, 16)]
    [InlineData("0123456789abcdef0", 9, 8)]
    [InlineData("PK23456789abcdef", 0, 0)] // a zip file
    public void EncryptedFile_LeavesTheLastBlockPlain(string text, int length, int encrypted)
    {
        byte[] plain = Encoding.ASCII.GetBytes(text);
        byte[] bytes = [.. plain];
        // Encryption covers whole blocks of 8 bytes and leaves out the last block, even a full
        // one: 16 bytes give 8 encrypted, 17 give 16, and a limit of 9 gives 8. The result is
        // false if nothing was encrypted, as for the zip file.
        Assert.Equal(encrypted > 0, ZipFileReader.EncryptDYN(ref bytes, length));
        Assert.Equal(plain[encrypted..], bytes[encrypted..]);
        // With the end known to be equal, this count requires that each byte before it has
        // changed.
        Assert.Equal(encrypted, bytes.Zip(plain).Count(static pair => pair.First != pair.Second));
    }

    static JAnimFileItem File(byte[] bytes) => new("beast", bytes, bytes.Length);

    /// <summary>The smallest length at which the file can be read.</summary>
    static int ShortestReadable(byte[] bytes, Func<JAnimFileItem, object?> read)
    {
        int length = bytes.Length;
        // Shortens the file byte by byte until reading fails.
        while (Reads(length - 1))
            length--;
        // The loop stops at the first failure, so this confirms that no shorter length, down to 4
        // bytes, can be read either.
        Assert.DoesNotContain(true, Enumerable.Range(4, length - 4).Select(Reads));
        return length;

        bool Reads(int shorter)
        {
            try
            {
                // Passes the whole array with a smaller length. The cut bytes are still there, so
                // a reader that ignores the length would succeed and fail the test.
                return read(new JAnimFileItem("cut", bytes, shorter)) != null;
            }
            catch (InvalidDataException)
            {
                // Other exceptions aren't caught, so they fail the test.
                return false;
            }
        }
    }
}
