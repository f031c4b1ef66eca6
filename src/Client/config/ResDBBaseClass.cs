using Google.Protobuf;

namespace Game;

/// <summary>A config table.</summary>
[ForScripts]
public abstract class ResDBBaseClass
{
    /// <summary>The rows by key, in the order of the file. Keys are strings or 64-bit integers. Other number types find nothing.</summary>
    public readonly Dictionary<object, object> dictTable = new(RowKeys.Instance);

    /// <summary>Called once after loading all rows.</summary>
    public virtual void FormatData() { }

    /// <summary>Called when all tables are dropped. Code that still holds this one can keep using its rows.</summary>
    public virtual void ClearData() { }

    internal abstract void Fill(IMessage list);

    /// <summary>Finds integer keys without boxing them.</summary>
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
