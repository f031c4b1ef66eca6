using System.Text;
using Game;

namespace Packer.Figures;

/// <summary>
/// Writes the files of animated figures. They contain hashes instead of names, and a table of names at the end.
/// </summary>
/// <param name="mark">The letters at the beginning of the file, which identify the format.</param>
sealed class NamedWriter(string mark) : IDisposable
{
    readonly MemoryStream file = new();
    readonly HashSet<string> names = [];
    BinaryWriter? writer;

    BinaryWriter Writer => writer ??= Begin();

    public void Write(uint number) => Writer.Write(number);

    public void Write(int number) => Writer.Write(number);

    public void Write(byte number) => Writer.Write(number);

    public void Write(params ReadOnlySpan<float> numbers)
    {
        foreach (float number in numbers)
            Writer.Write(number);
    }

    public void Write(string text)
    {
        byte[] bytes = Encoding.UTF8.GetBytes(text);
        Writer.Write(bytes.Length);
        Writer.Write(bytes);
    }

    public void WriteHash(string name)
    {
        names.Add(name);
        Writer.Write(UtilHash.Hash(name));
    }

    public byte[] Finish()
    {
        Write(names.Count);
        foreach (string name in names.ToArray())
        {
            WriteHash(name);
            Write(name);
        }
        return file.ToArray();
    }

    public void Dispose() => writer?.Dispose();

    BinaryWriter Begin()
    {
        var opened = new BinaryWriter(file);
        opened.Write(Encoding.ASCII.GetBytes(mark));
        return opened;
    }
}
