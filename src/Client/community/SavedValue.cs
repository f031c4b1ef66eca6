using System.Globalization;
using System.Text.Json;
using System.Text.Json.Nodes;
using Engine.Scripting;

namespace Game;

/// <summary>Converts Lua values to text and back. Unlike plain JSON, it supports binary strings and keys of all types.</summary>
[NotReplaceable]
static class SavedValue
{
    const int MaxDepth = 60;
    // The keys of values for which plain JSON has no type.
    const string Number = "number";
    const string Bytes = "bytes";

    /// <returns>A JSON array with the value.</returns>
    public static string Write(object? value) => new JsonArray(Pack(value, depth: 0)).ToJsonString();

    /// <exception cref="JsonException">The text is damaged.</exception>
    public static object? Read(string text) => Unpack(JsonNode.Parse(text)![0]);

    /// <summary>A table becomes an array in which each key is followed by its value.</summary>
    static JsonNode? Pack(object? value, int depth) => value switch
    {
        null => null,
        string or long or bool => JsonSerializer.SerializeToNode(value),
        double number => new JsonObject { [Number] = number.ToString(CultureInfo.InvariantCulture) },
        byte[] bytes => new JsonObject { [Bytes] = Convert.ToBase64String(bytes) },
        LuaTable when depth == MaxDepth => throw new ArgumentException("the table is nested too deeply, or contains itself"),
        LuaTable table => new JsonArray([.. table.Pairs().SelectMany(pair => new[] { Pack(pair.Key, depth + 1), Pack(pair.Value, depth + 1) })]),
        _ => throw new ArgumentException($"a {value.GetType().Name} can't be saved"),
    };

    static object? Unpack(JsonNode? node)
    {
        switch (node)
        {
            case null:
                return null;
            case JsonArray pairs:
                var table = LuaHelper.CreateLuaTable();
                for (int i = 0; i < pairs.Count; i += 2)
                    table[Unpack(pairs[i])!] = Unpack(pairs[i + 1]);
                return table;
            case JsonObject other:
                return other[Number] is { } number
                    ? double.Parse(number.GetValue<string>(), CultureInfo.InvariantCulture)
                    : Convert.FromBase64String(other[Bytes]!.GetValue<string>());
            default:
                return node.GetValueKind() switch
                {
                    JsonValueKind.String => node.GetValue<string>(),
                    JsonValueKind.Number => node.GetValue<long>(),
                    var kind => kind == JsonValueKind.True,
                };
        }
    }
}
