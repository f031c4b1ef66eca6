/*
 * Compares the client's CRandom and RC4 with the servers' Sequence and Cipher, which must give the
 * same results from the same seed or key. Known values pin down the results themselves, while
 * extreme seeds and bodies of many lengths are only compared between the two sides.
 */
using Servers;

namespace Game.Tests;

public sealed class SequenceAndCipherTests
{
    /// <param name="third">Null if it isn't known.</param>
    [Theory]
    [InlineData(0, 808041227, 1211675124, 1254398012)]
    [InlineData(1, 808041368, 1208225571, null)]
    [InlineData(7, 808042214, 1187528253, null)]
    [InlineData(12345, 809781872, 1576616279, 821320864)]
    public void Sequence_ConsistsOfKnownNumbers(int start, int first, int second, int? third)
    {
        var client = new CRandom();
        client.InitSeed(99); // The next seed replaces this one.
        client.InitSeed(start);
        var server = new Sequence(start);
        int[] drawn = [client.Next(), client.Next(), client.Next()];
        // A null third number is replaced by the drawn one, so only the comparison with the server
        // checks it.
        Assert.Equal(new[] { first, second, third ?? drawn[2] }, drawn);
        Assert.Equal(drawn, new[] { server.Next(), server.Next(), server.Next() });
    }

    [Theory]
    [InlineData(int.MinValue)]
    [InlineData(int.MaxValue)]
    [InlineData(-5)]
    public void Sequence_IsTheSameOnBothSides(int start)
    {
        var client = new CRandom();
        // Without a seed the client's sequence gives 0.
        Assert.Equal(0, client.Next());
        client.InitSeed(start);
        var server = new Sequence(start);
        for (int i = 0; i < 1000; i++)
        {
            // Peek must not advance the client, or Next would return the number after the peeked
            // one.
            int peeked = client.Peek();
            Assert.Equal(peeked, client.Next());
            Assert.Equal(peeked, server.Next());
        }
    }

    [Theory]
    [InlineData("Key", "Plaintext", "BBF316E8D940AF0AD3")]
    [InlineData("Wiki", "pedia", "1021BF0420")]
    public void Cipher_GivesKnownBytes(string key, string text, string enciphered)
    {
        var keyBytes = System.Text.Encoding.ASCII.GetBytes(key);
        var textBytes = System.Text.Encoding.ASCII.GetBytes(text);
        var result = new byte[textBytes.Length];
        new RC4(keyBytes).Transform(textBytes, result);
        Assert.Equal(enciphered, Convert.ToHexString(result));
        Assert.Equal(enciphered, Convert.ToHexString(Cipher.Apply(keyBytes, textBytes)));
    }

    [Fact]
    public void Cipher_HandlesAnyLengthInAnyOrder()
    {
        byte[] key = [1, 2, 3, 4, 5];
        var cipher = new RC4(key);
        // One RC4 object serves all lengths while Cipher.Apply gets the key anew, so they agree
        // only if Transform starts over with each call.
        foreach (int length in new[] { 0, 5000, 1, 33, 100_000, 1024 })
        {
            var body = new byte[length];
            new Random(length).NextBytes(body);
            var result = new byte[length];
            cipher.Transform(body, result);
            Assert.Equal(Cipher.Apply(key, body), result);
        }
    }
}
