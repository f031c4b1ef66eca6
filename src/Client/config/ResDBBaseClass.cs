using Google.Protobuf;

namespace Game;

/// <summary>A loaded config table: its rows by their keys, and whatever its own class finds them by besides.</summary>
[ForScripts]
public abstract class ResDBBaseClass
{
    /// <summary>In the order of the file. Keys are texts or 64-bit integers; no other kind of number finds anything.</summary>
    public readonly Dictionary<object, object> dictTable = new(RowKeys.Instance);

    /// <summary>Runs once, when all rows are there.</summary>
    public virtual void FormatData() { }

    /// <summary>Runs when all tables are dropped; whoever still holds this one keeps its rows.</summary>
    public virtual void ClearData() { }

    internal abstract void Fill(IMessage list);

    /// <summary>Compares keys by kind and value, and finds whole numbers without making an object of them.</summary>
    sealed class RowKeys : IEqualityComparer<object>, IAlternateEqualityComparer<long, object>
    {
        public static readonly RowKeys Instance = new();

        bool IEqualityComparer<object>.Equals(object? one, object? other) => Equals(one, other);

        public int GetHashCode(object key) => key.GetHashCode();

        public bool Equals(long number, object key) => key is long other && other == number;

        public int GetHashCode(long number) => number.GetHashCode();

        public object Create(long number) => number;
    }
}
