using System.Collections;
using System.Collections.Concurrent;
using System.Globalization;
using System.Numerics;
using System.Reflection;
using System.Text;
using System.Text.Encodings.Web;
using System.Text.Json;

namespace Engine;

/// <summary>
/// What makers' tools keep of an object: its public fields that aren't <c>[NonSerialized]</c>, and private ones marked with
/// <see cref="SavedAttribute"/>, under their names, those of the base classes first. The same state always gives the same text.
/// </summary>
/// <remarks>
/// Enumerations are numbers, an absent text or list is an empty one, and references to things of the scene are left out. Where any
/// value may stand, its class is written beside it.
/// </remarks>
public static class SavedObject
{
    static readonly ConcurrentDictionary<Type, FieldInfo[]> fields = new();

    static readonly Dictionary<Type, Numbers> numbers = new()
    {
        [typeof(Vector2)] = new Numbers<Vector2>("x", "y"),
        [typeof(Vector3)] = new Numbers<Vector3>("x", "y", "z"),
        [typeof(Vector4)] = new Numbers<Vector4>("x", "y", "z", "w"),
        [typeof(Ui.Rect)] = new Numbers<Ui.Rect>("x", "y", "width", "height"),
        [typeof(Graphics.Color)] = new Numbers<Graphics.Color>("r", "g", "b", "a"),
        [typeof(Scenes.Bounds)] = new Numbers<Scenes.Bounds>("minX", "minY", "minZ", "maxX", "maxY", "maxZ"),
        [typeof(Matrix4x4)] = new Numbers<Matrix4x4>(
            [.. Enumerable.Range(0, 16).Select(i => $"m{i / 4}{i % 4}")]),
    };

    public static string Write(object value, bool indented = true)
    {
        using var stream = new MemoryStream();
        using (var writer = new Utf8JsonWriter(stream, new JsonWriterOptions
        {
            Indented = indented,
            NewLine = "\n",
            Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping,
        }))
            WriteFields(writer, value);
        return Encoding.UTF8.GetString(stream.ToArray());
    }

    /// <summary>Sets an object's fields to what a text says of them. The others stay as they are, and unknown names are passed over.</summary>
    /// <exception cref="JsonException">The text is no such object; nothing has changed.</exception>
    public static void Read(string text, object into)
    {
        try
        {
            using var document = JsonDocument.Parse(text);
            ReadFields(document.RootElement, into);
        }
        catch (Exception e) when (e is InvalidOperationException or FormatException or OverflowException or MissingMethodException or KeyNotFoundException)
        {
            throw new JsonException($"This is no {into.GetType().Name}: {e.Message}", e);
        }
    }

    static FieldInfo[] FieldsOf(Type type) => fields.GetOrAdd(type, static type =>
    {
        const BindingFlags own = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;
        var found = type.GetFields(own).Where(field => !field.IsDefined(typeof(NonSerializedAttribute)) && !typeof(Delegate).IsAssignableFrom(field.FieldType)
            && (field.IsPublic || field.IsDefined(typeof(SavedAttribute))));
        return type.BaseType is { } parent ? [.. FieldsOf(parent), .. found] : [.. found];
    });

    static void WriteFields(Utf8JsonWriter writer, object owner)
    {
        writer.WriteStartObject();
        foreach (var field in FieldsOf(owner.GetType()))
        {
            if (!IsSaved(field.FieldType))
                continue;
            writer.WritePropertyName(field.Name);
            WriteValue(writer, field.FieldType, field.GetValue(owner));
        }
        writer.WriteEndObject();
    }

    static bool IsSaved(Type type) =>
        !type.IsInterface && type.Namespace != typeof(Scenes.SceneObject).Namespace
        || numbers.ContainsKey(type);

    /// <summary>Other classes aren't made because a file says so.</summary>
    static bool IsPlain(Type type) => type.IsPrimitive || type.IsEnum || type == typeof(string);

    static void WriteValue(Utf8JsonWriter writer, Type type, object? value)
    {
        if (type.IsEnum)
            writer.WriteNumberValue(Convert.ToInt64(value, CultureInfo.InvariantCulture));
        else if ((type == typeof(object) || type == typeof(Enum)) && value?.GetType() is { } kind && IsPlain(kind))
        {
            writer.WriteStartObject();
            writer.WriteString("type", $"{kind.FullName}, {kind.Assembly.GetName().Name}");
            writer.WritePropertyName("value");
            WriteValue(writer, kind, value);
            writer.WriteEndObject();
        }
        else if (type == typeof(string))
            writer.WriteStringValue((string?)value ?? "");
        else if (type.IsPrimitive)
            JsonSerializer.Serialize(writer, value, type, Json.Options);
        else if (numbers.TryGetValue(type, out var parts))
            parts.Write(writer, value!);
        else if (ElementOf(type) is { } element)
        {
            writer.WriteStartArray();
            foreach (object? one in (IEnumerable?)value ?? Array.Empty<object>())
                WriteValue(writer, element, one);
            writer.WriteEndArray();
        }
        else if (value == null || type == typeof(object))
            writer.WriteNullValue();
        else
            WriteFields(writer, value);
    }

    static void ReadFields(JsonElement text, object into)
    {
        // All are read before the first is set, so that a bad text changes nothing.
        var read = new List<(FieldInfo Field, object? Value)>();
        foreach (var field in FieldsOf(into.GetType()))
        {
            if (IsSaved(field.FieldType) && text.TryGetProperty(field.Name, out var value))
                read.Add((field, ReadValue(value, field.FieldType)));
        }
        foreach (var (field, value) in read)
            field.SetValue(into, value);
    }

    static object? ReadValue(JsonElement text, Type type)
    {
        if (type.IsEnum)
            return Enum.ToObject(type, text.GetInt64());
        if (type.IsPrimitive || type == typeof(string))
            return text.Deserialize(type, Json.Options);
        if (numbers.TryGetValue(type, out var parts))
            return parts.Read(text);
        if (ElementOf(type) is { } element)
        {
            var items = Array.CreateInstance(element, text.GetArrayLength());
            int next = 0;
            foreach (var one in text.EnumerateArray())
                items.SetValue(ReadValue(one, element), next++);
            return type.IsArray ? items : Activator.CreateInstance(type, items);
        }
        if (text.ValueKind == JsonValueKind.Null)
            return null;
        if (type == typeof(object) || type == typeof(Enum))
        {
            string kind = text.GetProperty("type").GetString()!;
            return Type.GetType(kind) is { } known && IsPlain(known) && known.IsAssignableTo(type)
                ? ReadValue(text.GetProperty("value"), known) : throw new FormatException($"There is no {kind}");
        }
        object made = Activator.CreateInstance(type)!;
        ReadFields(text, made);
        return made;
    }

    static Type? ElementOf(Type type) => type.IsArray ? type.GetElementType()
        : type.IsGenericType && type.GetGenericTypeDefinition() == typeof(List<>) ? type.GetGenericArguments()[0] : null;

    /// <summary>A value that consists of floats.</summary>
    abstract class Numbers(string[] names)
    {
        public void Write(Utf8JsonWriter writer, object value)
        {
            writer.WriteStartObject();
            foreach (var (name, number) in names.Zip(Take(value)))
            {
                writer.WritePropertyName(name);
                JsonSerializer.Serialize(writer, number, Json.Options);
            }
            writer.WriteEndObject();
        }

        public object Read(JsonElement text) =>
            Make([.. names.Select(name => text.TryGetProperty(name, out var number) ? number.Deserialize<float>(Json.Options) : 0)]);

        protected abstract float[] Take(object value);

        protected abstract object Make(float[] parts);
    }

    sealed class Numbers<T>(params string[] names) : Numbers(names) where T : unmanaged
    {
        protected override float[] Take(object value) => Floats.Of((T)value);

        protected override object Make(float[] parts) => Floats.To<T>(parts);
    }
}
