using System.Collections;
using System.Collections.Concurrent;
using System.Globalization;
using System.Reflection;
using System.Text.Json;
using System.Text.Json.Nodes;
using Engine;

namespace Game;

/// <summary>The key under which the platform's library knows a property.</summary>
[AttributeUsage(AttributeTargets.Property)]
public sealed class JsonPropAttribute(string name) : Attribute
{
    public string Name => name;
}

/// <summary>
/// A record that the platform's library sends or is sent as JSON. It takes numbers and texts for each other, as libraries
/// differ in what they send.
/// </summary>
[NotReplaceable]
public abstract class JsonSerializable
{
    static readonly ConcurrentDictionary<Type, (PropertyInfo Property, string Key)[]> fields = new();

    /// <exception cref="FormatException">The text is no JSON object, or a number in it is none.</exception>
    public static T Read<T>(string json) where T : JsonSerializable, new()
    {
        var made = new T();
        made.Fill(json);
        return made;
    }

    /// <summary>Takes what is there; everything else stays as it is, and so does a list that is there already.</summary>
    /// <exception cref="FormatException">As in <see cref="Read"/>; what came before it has been taken.</exception>
    public void Fill(string json)
    {
        try
        {
            Fill(JsonNode.Parse(json) as JsonObject ?? throw new FormatException("an answer of the platform is no JSON object"));
        }
        catch (Exception e) when (e is JsonException or InvalidCastException or OverflowException or ArgumentException)
        {
            throw new FormatException($"an answer of the platform can't be read: {e.Message}", e);
        }
    }

    /// <summary>As the library reads it: texts that aren't there are left out.</summary>
    public override string ToString() => Json.Write(ToJson());

    static (PropertyInfo Property, string Key)[] FieldsOf(Type type) => fields.GetOrAdd(type, static type =>
    {
        // The type's own come first.
        var found = new List<(PropertyInfo, string)>();
        for (var part = type; part != typeof(JsonSerializable); part = part.BaseType!)
        {
            foreach (var property in part.GetProperties(BindingFlags.Instance | BindingFlags.Public | BindingFlags.DeclaredOnly))
            {
                if (property.GetCustomAttribute<JsonPropAttribute>() is { } mark)
                    found.Add((property, mark.Name));
            }
        }
        return [.. found];
    });

    static object? Convert(JsonNode? value, Type type)
    {
        if (type.IsSubclassOf(typeof(JsonSerializable)) && value != null)
        {
            var record = (JsonSerializable)Activator.CreateInstance(type)!;
            record.Fill(value as JsonObject ?? throw new FormatException($"{value.GetPath()} is no JSON object"));
            return record;
        }
        object? plain = value?.GetValueKind() switch
        {
            null => null,
            JsonValueKind.String => value.GetValue<string>(),
            JsonValueKind.True => true,
            JsonValueKind.False => false,
            JsonValueKind.Number => value.AsValue().TryGetValue(out long whole) ? whole : value.GetValue<double>(),
            _ => throw new FormatException($"{value.GetPath()} is neither text nor number"),
        };
        return plain == null && !type.IsValueType ? null : System.Convert.ChangeType(plain, type, CultureInfo.InvariantCulture);
    }

    void Fill(JsonObject values)
    {
        foreach (var (property, key) in FieldsOf(GetType()))
        {
            if (!values.TryGetPropertyValue(key, out var value))
                continue;
            if (!property.PropertyType.IsAssignableTo(typeof(IList)))
                property.SetValue(this, Convert(value, property.PropertyType));
            else if (value is JsonArray elements && property.GetValue(this) == null)
                property.SetValue(this, MakeList(elements, property.PropertyType));
        }
    }

    static IList MakeList(JsonArray elements, Type type)
    {
        var list = (IList)Activator.CreateInstance(type)!;
        foreach (var element in elements)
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
