namespace Game;

/// <summary>
/// A record that crosses to the platform's core library as bytes: its fields one after the other, without names or lengths.
/// </summary>
[NotReplaceable]
public abstract class KyrostBufferBase
{
    public byte[] Encode()
    {
        var writer = new KyrostBufferWriter();
        Carry(writer);
        return writer.GetBufferData();
    }

    /// <summary>Takes the fields from the bytes; those that the bytes are too short for stay as they are.</summary>
    /// <returns>False when the bytes end within a field; those before it have been taken.</returns>
    public bool Decode(byte[] bytes) => TryRead(new KyrostBufferReader(bytes));

    /// <returns>False as well when any field is missing.</returns>
    public bool DecodeWhole(byte[] bytes)
    {
        var reader = new KyrostBufferReader(bytes);
        return TryRead(reader) && !reader.RanOut;
    }

    /// <summary>Hands each field to the buffer in its order; the buffer writes or fills it.</summary>
    protected internal abstract void Carry(KyrostBuffer buffer);

    bool TryRead(KyrostBufferReader reader)
    {
        try
        {
            Carry(reader);
            return true;
        }
        catch (InvalidDataException)
        {
            return false;
        }
    }
}
