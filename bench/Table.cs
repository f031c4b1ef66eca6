/*
 * Builds a packed table of 20,000 rows in memory, then measures loading it and looking up one of
 * its rows.
 */
using System.IO.Compression;
using Game;
using Google.Protobuf;
using PallixResource;

namespace Bench;

/// <summary>Loading of config tables, and looking up rows in them.</summary>
static class Table
{
    const int Rows = 20_000;

    /// <summary>
    /// Created by the first Load, before anything is measured.
    /// </summary>
    static readonly Lazy<byte[]> file = new(WriteFile);

    public static Budget[] Budgets { get; } =
    [
        new("table: 20,000 rows loaded", "ms", () => Budget.Milliseconds(() => Load())),
        new("table: one row looked up, allocated", 0, "B", () => Budget.Bytes(LookUp())),
    ];

    static RestextListImp Load()
    {
        var tables = DBResourceSys.Getinstance();
        return tables.InitTable<RestextListImp>(tables.Parse<RestextList>(file.Value));
    }

    /// <summary>
    /// Loads the table before returning the action, so that only the search is measured. IDs run
    /// from 1 to 20,000, so 10,000 is among them.
    /// </summary>
    static Action LookUp()
    {
        var table = Load();
        return () => table.Find(Rows / 2);
    }

    static byte[] WriteFile()
    {
        var list = new RestextList();
        for (int i = 1; i <= Rows; i++)
            list.List.Add(new Restext { ID = i, English = $"The text {i} of a window", Chinese = $"窗口文字 {i}" });
        var packed = new MemoryStream();
        // Closed before ToArray, because the compressor writes its last bytes only then.
        using (var stream = new ZLibStream(packed, CompressionLevel.SmallestSize))
            list.WriteTo(stream);
        return DBResourceSys.Encrypte(packed.ToArray());
    }
}
