/*
 * Turns an object's fields into JSON text by reflection, and sets them again from such text. Write
 * descends through WriteFields and WriteValue, which call each other for nested objects, and Read
 * takes the matching way through ReadFields and ReadValue. Both directions choose a format by the
 * declared type, so a case changed in WriteValue needs its counterpart in ReadValue. Structs made
 * of floats use the numbers table instead of reflection. That table stays fixed after its
 * creation, while the cache of fields per type can be filled by several threads.
 */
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
/// Saves objects of the development tools as JSON. Includes public fields without <c>[NonSerialized]</c>, and private ones
/// with a <see cref="SavedAttribute"/>. Fields of base classes come first. The text only depends on the object's values.
/// </summary>
/// <remarks>
/// Enums are stored as numbers, null strings and lists as empty ones, and references to scene objects aren't stored. For
/// fields that can contain any type, the type is stored too.
/// </remarks>
public static class SavedObject
{
    static readonly ConcurrentDictionary<Type, FieldInfo[]> fields = new();

    /// <summary>
    /// Names are paired with the struct's floats by position, so their order must follow its
    /// layout, and renaming one changes the stored format. The matrix names count from 0: i = 6
    /// gives "m12". Being listed here also exempts a type from the namespace rule in IsSaved.
    /// </summary>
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
        // The writer buffers its output and passes on the rest when it is disposed, so this block
        // has to end before the stream is read. The fixed line ending keeps the text equal on all
        // systems.
        using (var writer = new Utf8JsonWriter(stream, new JsonWriterOptions
        {
            Indented = indented,
            NewLine = "\n",
            Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping,
        }))
            WriteFields(writer, value);
        return Encoding.UTF8.GetString(stream.ToArray());
    }

    /// <summary>Sets the fields that the text contains. Other fields don't change, and unknown names are ignored.</summary>
    /// <exception cref="JsonException">The text doesn't match the object, which hasn't changed.</exception>
    public static void Read(string text, object into)
    {
        try
        {
            using var document = JsonDocument.Parse(text);
            ReadFields(document.RootElement, into);
        }
        catch (Exception e) when (e is InvalidOperationException or FormatException or OverflowException
            or MissingMethodException or KeyNotFoundException)
        {
            // Malformed JSON already causes a JsonException, which passes the filter unchanged.
            // The listed exceptions come from text that parses but doesn't fit, such as a string
            // where GetInt64 needs a number.
            throw new JsonException($"This isn't a {into.GetType().Name}: {e.Message}", e);
        }
    }

    static FieldInfo[] GetSavedFields(Type type) => fields.GetOrAdd(type, static type =>
    {
        // Reflection doesn't return private base fields for a derived type, so each class lists
        // its own fields and the recursion puts those of its parents in front. Without
        // DeclaredOnly, inherited public fields would appear twice.
        const BindingFlags own = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;
        var found = type.GetFields(own).Where(field =>
            !field.IsDefined(typeof(NonSerializedAttribute)) && !typeof(Delegate).IsAssignableFrom(field.FieldType)
            && (field.IsPublic || field.IsDefined(typeof(SavedAttribute))));
        return type.BaseType is { } parent ? [.. GetSavedFields(parent), .. found] : [.. found];
    });

    static void WriteFields(Utf8JsonWriter writer, object owner)
    {
        writer.WriteStartObject();
        foreach (var field in GetSavedFields(owner.GetType()))
        {
            if (!IsSaved(field.FieldType))
                continue;
            writer.WritePropertyName(field.Name);
            WriteValue(writer, field.FieldType, field.GetValue(owner));
        }
        writer.WriteEndObject();
    }

    /// <summary>
    /// Judges the declared type, not the current value. WriteFields and ReadFields both ask this,
    /// so that a skipped field is neither written nor overwritten.
    /// </summary>
    static bool IsSaved(Type type) =>
        !type.IsInterface && type.Namespace != typeof(Scenes.SceneObject).Namespace
        || numbers.ContainsKey(type);

    /// <summary>
    /// Only these types can be created by name. Other types could be unsafe, because the name comes from a file.
    /// </summary>
    static bool IsSafeToCreate(Type type) => type.IsPrimitive || type.IsEnum || type == typeof(string);

    static void WriteValue(Utf8JsonWriter writer, Type type, object? value)
    {
        if (type.IsEnum)
            writer.WriteNumberValue(Convert.ToInt64(value, CultureInfo.InvariantCulture));
        else if ((type == typeof(object) || type == typeof(Enum)) && value?.GetType() is { } kind && IsSafeToCreate(kind))
        {
            // The declared type doesn't tell ReadValue what to create, so an int 5 in an object
            // field becomes a "type" of "System.Int32, System.Private.CoreLib" and a "value" of 5.
            // Values of types that IsSafeToCreate refuses end up as null in such a field.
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
        else if (GetItemType(type) is { } element)
        {
            writer.WriteStartArray();
            foreach (object? item in (IEnumerable?)value ?? Array.Empty<object>())
                WriteValue(writer, element, item);
            writer.WriteEndArray();
        }
        else if (value == null || type == typeof(object))
            writer.WriteNullValue();
        else
            WriteFields(writer, value);
    }

    static void ReadFields(JsonElement text, object into)
    {
        // Read all values before setting any, so that invalid text doesn't change the object.
        var read = new List<(FieldInfo Field, object? Value)>();
        // Going through the object's fields rather than the text's properties is what ignores
        // unknown names and leaves absent fields alone.
        foreach (var field in GetSavedFields(into.GetType()))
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
        if (GetItemType(type) is { } element)
        {
            var items = Array.CreateInstance(element, text.GetArrayLength());
            int next = 0;
            foreach (var item in text.EnumerateArray())
                items.SetValue(ReadValue(item, element), next++);
            // The variable's static type is Array, so it is passed to the list's constructor as
            // one argument instead of being spread over the parameters.
            return type.IsArray ? items : Activator.CreateInstance(type, items);
        }
        if (text.ValueKind == JsonValueKind.Null)
            return null;
        if (type == typeof(object) || type == typeof(Enum))
        {
            string kind = text.GetProperty("type").GetString()!;
            // The last check rejects a type that doesn't fit the field, for example System.Int32
            // in an Enum field.
            return Type.GetType(kind) is { } knownType && IsSafeToCreate(knownType) && knownType.IsAssignableTo(type)
                ? ReadValue(text.GetProperty("value"), knownType) : throw new FormatException($"There is no {kind}");
        }
        // Nested objects are created anew, not merged into existing ones, so fields missing in the
        // text keep the values that construction gives them. A struct stays boxed here, so
        // ReadFields changes this very instance.
        object instance = Activator.CreateInstance(type)!;
        ReadFields(text, instance);
        return instance;
    }

    /// <summary>
    /// Matches List itself, not classes derived from it; those and other collections are treated as
    /// objects with fields.
    /// </summary>
    static Type? GetItemType(Type type) => type.IsArray ? type.GetElementType()
        : type.IsGenericType && type.GetGenericTypeDefinition() == typeof(List<>) ? type.GetGenericArguments()[0] : null;

    /// <summary>The fields of a struct that consists of floats.</summary>
    abstract class Numbers(string[] names)
    {
        public void Write(Utf8JsonWriter writer, object value)
        {
            writer.WriteStartObject();
            foreach (var (name, number) in names.Zip(Take(value)))
            {
                writer.WritePropertyName(name);
                // These options store NaN and infinity as strings, which WriteNumberValue would
                // refuse with an exception.
                JsonSerializer.Serialize(writer, number, Json.Options);
            }
            writer.WriteEndObject();
        }

        /// <summary>
        /// A missing part becomes 0, so a Vector3 read from only "x": 1 is (1, 0, 0) and doesn't
        /// keep its former y and z.
        /// </summary>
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
