using System.Collections;
using System.Collections.Concurrent;
using System.Globalization;
using System.Reflection;
using System.Text.Json;
using System.Text.Json.Nodes;
using Engine;

namespace Game;

/// <summary>The key of a property in the platform's JSON.</summary>
[AttributeUsage(AttributeTargets.Property)]
public sealed class JsonPropAttribute(string name) : Attribute
{
    public string Name => name;
}

/// <summary>
/// A record that is exchanged with the platform's library as JSON. Numbers and texts are converted into each other, because
/// libraries send them in different ways.
/// </summary>
[NotReplaceable]
public abstract class JsonSerializable
{
    static readonly ConcurrentDictionary<Type, (PropertyInfo Property, string Key)[]> fields = new();

    /// <exception cref="FormatException">The text isn't a JSON object, or has an invalid number.</exception>
    public static T Read<T>(string json) where T : JsonSerializable, new()
    {
        var record = new T();
        record.Fill(json);
        return record;
    }

    /// <summary>
    /// Sets the properties that the JSON object contains, and keeps all others. Lists are only set if they are null.
    /// </summary>
    /// <exception cref="FormatException">As in <see cref="Read"/>. The properties before the error have been set.</exception>
    public void Fill(string json)
    {
        try
        {
            using var document = JsonDocument.Parse(json);
            Fill(document.RootElement);
        }
        catch (Exception e) when (e is JsonException or InvalidCastException or OverflowException or ArgumentException)
        {
            throw new FormatException($"a response of the platform can't be read: {e.Message}", e);
        }
    }

    /// <summary>Returns the record as JSON, without properties that are null.</summary>
    public override string ToString() => Json.Write(ToJson());

    static (PropertyInfo Property, string Key)[] FieldsOf(Type type) => fields.GetOrAdd(type, static type =>
    {
        // The type's own properties come before inherited ones.
        var properties = new List<(PropertyInfo, string)>();
        for (var current = type; current != typeof(JsonSerializable); current = current.BaseType!)
        {
            foreach (var property in current.GetProperties(BindingFlags.Instance | BindingFlags.Public | BindingFlags.DeclaredOnly))
            {
                if (property.GetCustomAttribute<JsonPropAttribute>() is { } attribute)
                    properties.Add((property, attribute.Name));
            }
        }
        return [.. properties];
    });

    static object? Convert(JsonElement value, Type type)
    {
        if (type.IsSubclassOf(typeof(JsonSerializable)) && value.ValueKind != JsonValueKind.Null)
        {
            var record = (JsonSerializable)Activator.CreateInstance(type)!;
            record.Fill(value);
            return record;
        }
        object? primitive = value.ValueKind switch
        {
            JsonValueKind.Null => null,
            JsonValueKind.String => value.GetString(),
            JsonValueKind.True => true,
            JsonValueKind.False => false,
            JsonValueKind.Number => value.TryGetInt64(out long integer) ? integer : value.GetDouble(),
            _ => throw new FormatException($"{type.Name} can't be read from JSON of the type {value.ValueKind}"),
        };
        return primitive == null && !type.IsValueType ? null : System.Convert.ChangeType(primitive, type, CultureInfo.InvariantCulture);
    }

    /// <summary>If a key is repeated, its last value counts.</summary>
    void Fill(JsonElement values)
    {
        if (values.ValueKind != JsonValueKind.Object)
            throw new FormatException($"{GetType().Name} can't be read from JSON of the type {values.ValueKind}");
        foreach (var (property, key) in FieldsOf(GetType()))
        {
            if (!values.TryGetProperty(key, out var value))
                continue;
            if (!property.PropertyType.IsAssignableTo(typeof(IList)))
                property.SetValue(this, Convert(value, property.PropertyType));
            else if (value.ValueKind == JsonValueKind.Array && property.GetValue(this) == null)
                property.SetValue(this, MakeList(value, property.PropertyType));
        }
    }

    static IList MakeList(JsonElement elements, Type type)
    {
        var list = (IList)Activator.CreateInstance(type)!;
        foreach (var element in elements.EnumerateArray())
            list.Add(Convert(element, type.GenericTypeArguments[0]));
        return list;
    }

    JsonObject ToJson()
    {
        var values = new JsonObject();
        foreach (var (property, key) in FieldsOf(GetType()))
        {
            if (property.GetValue(this) is { } value)
                values[key] = ToJson(value);
        }
        return values;
    }

    static JsonNode? ToJson(object? value) => value switch
    {
        JsonSerializable record => record.ToJson(),
        IList list => new JsonArray([.. list.Cast<object?>().Select(ToJson)]),
        _ => JsonSerializer.SerializeToNode(value),
    };
}
