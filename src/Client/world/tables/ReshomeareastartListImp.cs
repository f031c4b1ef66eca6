using Google.Protobuf.Reflection;

namespace PallixResource;

/// <summary>The land at home as a picture: each row is a line of areas, from the top down.</summary>
public sealed partial class ReshomeareastartListImp
{
    /// <summary>The area of each tile, line after line.</summary>
    public readonly List<int> TileIndex = [];

    public int Width { get; set; }

    public int Height { get; set; }

    public override void FormatData()
    {
        FieldDescriptor[] tiles =
            [.. Reshomeareastart.Descriptor.Fields.InFieldNumberOrder().Where(column => column.Name.StartsWith("Row"))];
        TileIndex.AddRange(Rows.SelectMany(row => tiles.Select(tile => (int)tile.Accessor.GetValue(row))));
        Height = dictTable.Count;
        Width = Height == 0 ? 0 : tiles.Length;
    }
}
