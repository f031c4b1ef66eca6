namespace Game;

/// <summary>
/// A record that is exchanged with the platform's core library as bytes. They only contain the values of its fields.
/// </summary>
[NotReplaceable]
public abstract class KyrostBufferBase
{
    public byte[] Encode()
    {
        var writer = new KyrostBufferWriter();
        Serialize(writer);
        return writer.GetBufferData();
    }

    /// <summary>Reads the fields. If there are too few bytes, the last fields keep their values.</summary>
    /// <returns>False if the bytes end within a field. The fields before it have been read.</returns>
    public bool Decode(byte[] bytes) => TryRead(new KyrostBufferReader(bytes));

    /// <returns>Unlike <see cref="Decode"/>, also false if the last fields are missing.</returns>
    public bool DecodeWhole(byte[] bytes)
    {
        var reader = new KyrostBufferReader(bytes);
        return TryRead(reader) && !reader.IsIncomplete;
    }

    /// <summary>Passes each field to the buffer in the right order. The buffer reads or writes it.</summary>
    protected internal abstract void Serialize(KyrostBuffer buffer);

    bool TryRead(KyrostBufferReader reader)
    {
        try
        {
            Serialize(reader);
            return true;
        }
        catch (InvalidDataException)
        {
            return false;
        }
    }
}
