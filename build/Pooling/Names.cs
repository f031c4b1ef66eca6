using System.Text;
using Google.Protobuf.Reflection;

namespace Pooling;

/// <summary>Converts names in schemas to those that protoc generates in C#.</summary>
static class Names
{
    /// <summary>The members of all message classes. Properties with the same name get an underscore.</summary>
    static readonly HashSet<string> reservedNames =
    [
        "Types", "Descriptor", "Equals", "ToString", "GetHashCode", "WriteTo", "Clone", "CalculateSize", "MergeFrom",
        "OnConstruction", "Parser",
    ];

    public static string Property(DescriptorProto message, FieldDescriptorProto field)
    {
        string name = Pascal(field.Name);
        return name == message.Name || reservedNames.Contains(name) ? name + "_" : name;
    }

    /// <summary>Converts "some_name2x" to "SomeName2X". Dots are kept.</summary>
    public static string Pascal(string name)
    {
        var pascal = new StringBuilder();
        bool startsWord = true;
        foreach (char letter in name)
        {
            if (char.IsAsciiLetterOrDigit(letter) || letter == '.')
                pascal.Append(startsWord ? char.ToUpperInvariant(letter) : letter);
            startsWord = !char.IsAsciiLetter(letter);
        }
        return pascal.ToString();
    }
}
