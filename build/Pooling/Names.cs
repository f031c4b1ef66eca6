using System.Text;
using Google.Protobuf.Reflection;

namespace Pooling;

/// <summary>How protoc names in C# what a schema declares. A name that it gives otherwise doesn't compile.</summary>
static class Names
{
    /// <summary>What all message classes have already.</summary>
    static readonly HashSet<string> taken =
    [
        "Types", "Descriptor", "Equals", "ToString", "GetHashCode", "WriteTo", "Clone", "CalculateSize", "MergeFrom",
        "OnConstruction", "Parser",
    ];

    public static string Property(DescriptorProto message, FieldDescriptorProto field)
    {
        string name = Pascal(field.Name);
        return name == message.Name || taken.Contains(name) ? name + "_" : name;
    }

    /// <summary>Of "some_name2x" SomeName2X; full stops stay.</summary>
    public static string Pascal(string name)
    {
        var pascal = new StringBuilder();
        bool begins = true;
        foreach (char letter in name)
        {
            if (char.IsAsciiLetterOrDigit(letter) || letter == '.')
                pascal.Append(begins ? char.ToUpperInvariant(letter) : letter);
            begins = !char.IsAsciiLetter(letter);
        }
        return pascal.ToString();
    }
}
