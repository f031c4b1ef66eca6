/*
 * Encrypts a body and, called again with the same key, decrypts it, because a second XOR with the
 * same bytes undoes the first.
 */
namespace Servers;

/// <summary>RC4. It starts over for each message body.</summary>
public static class Cipher
{
    public static byte[] Apply(byte[] key, ReadOnlySpan<byte> body)
    {
        var box = new byte[256];
        for (int i = 0; i < box.Length; i++)
            box[i] = (byte)i;
        for (int i = 0, j = 0; i < box.Length; i++)
        {
            // A shorter key repeats; an empty one fails here with a division by zero.
            j = (j + box[i] + key[i % key.Length]) % 256;
            (box[i], box[j]) = (box[j], box[i]);
        }
        var result = new byte[body.Length];
        for (int n = 0, i = 0, j = 0; n < body.Length; n++)
        {
            i = (i + 1) % 256;
            j = (j + box[i]) % 256;
            (box[i], box[j]) = (box[j], box[i]);
            // Two entries can add up to more than 255, hence the remainder.
            result[n] = (byte)(body[n] ^ box[(box[i] + box[j]) % 256]);
        }
        return result;
    }
}
