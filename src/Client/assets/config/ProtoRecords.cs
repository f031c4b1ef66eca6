/*
 * Converts objects to and from protobuf by reflection, without generated message classes. FieldsOf
 * maps field numbers to fields once per type, and both directions work from that map. Read creates
 * the object and fills it tag by tag, while Write goes through the fields and emits a tag for each
 * value. Nested objects recurse: ReadValue calls Read for them, and WriteValue calls Write.
 */
using System.Collections;
using System.Collections.Concurrent;
using System.Reflection;
using Google.Protobuf;

namespace Game;

/// <summary>
/// Reads and writes objects as protobuf. Only fields with a <see cref="ProtoNumberAttribute"/> are included: numbers, booleans, strings,
/// nested objects, and lists of strings or objects.
/// </summary>
static class ProtoRecords
{
    /// <summary>
    /// Threads that race for a new type may each build its map, but one of them is kept for all.
    /// </summary>
    static readonly ConcurrentDictionary<Type, Dictionary<int, FieldInfo>> fieldsByType = new();

    /// <exception cref="InvalidProtocolBufferException">The bytes are damaged.</exception>
    public static object Read(Type type, ReadOnlyMemory<byte> bytes)
    {
        // The type needs a public parameterless constructor. Fields that are missing in the bytes
        // keep the values it sets.
        object record = Activator.CreateInstance(type)!;
        var fields = FieldsOf(type);
        var input = new CodedInputStream(bytes.ToArray());
        // ReadTag returns 0 at the end of the input.
        while (input.ReadTag() is not 0 and var tag)
        {
            if (!fields.TryGetValue(WireFormat.GetTagFieldNumber(tag), out var field))
            {
                // Fields with unknown numbers are skipped, so a file with extra fields still
                // loads.
                input.SkipLastField();
                continue;
            }
            // Reading with the wrong wire type would misinterpret the bytes that follow. For
            // example, an int field expects Varint, so a string stored under its number, which is
            // LengthDelimited, throws here.
            if (WireFormat.GetTagWireType(tag) != WireTypeOf(ElementType(field)))
                throw new InvalidDataException($"{type.Name}.{field.Name} has another type in the file");
            object value = ReadValue(input, ElementType(field));
            // A list arrives as one tag per element and is added to the list that the constructor
            // created. List fields must therefore not start as null.
            if (field.GetValue(record) is IList list)
                list.Add(value);
            else
                field.SetValue(record, value);
        }
        return record;
    }

    public static byte[] Write(object record)
    {
        var bytes = new MemoryStream();
        var output = new CodedOutputStream(bytes);
        foreach (var (number, field) in FieldsOf(record.GetType()))
        {
            object? value = field.GetValue(record);
            // A single value is treated as a list of one. A null list becomes one null item, which
            // WriteValue skips.
            foreach (object item in value as IList ?? new[] { value })
                WriteValue(output, number, item);
        }
        // The output stream buffers, so without this the last bytes would be missing from the
        // array.
        output.Flush();
        return bytes.ToArray();
    }

    /// <summary>
    /// Two fields with the same number make ToDictionary throw.
    /// </summary>
    static Dictionary<int, FieldInfo> FieldsOf(Type type) => fieldsByType.GetOrAdd(type, static type => type.GetFields()
        .Where(field => field.IsDefined(typeof(ProtoNumberAttribute)))
        .ToDictionary(field => field.GetCustomAttribute<ProtoNumberAttribute>()!.Number));

    /// <summary>
    /// A list type must be generic, since its first type argument gives the element type.
    /// </summary>
    static Type ElementType(FieldInfo field) =>
        typeof(IList).IsAssignableFrom(field.FieldType) ? field.FieldType.GetGenericArguments()[0] : field.FieldType;

    static WireFormat.WireType WireTypeOf(Type type) => Type.GetTypeCode(type) switch
    {
        TypeCode.Int32 or TypeCode.Int64 or TypeCode.Boolean => WireFormat.WireType.Varint,
        TypeCode.Single => WireFormat.WireType.Fixed32,
        TypeCode.Double => WireFormat.WireType.Fixed64,
        _ => WireFormat.WireType.LengthDelimited,
    };

    static object ReadValue(CodedInputStream input, Type type) => Type.GetTypeCode(type) switch
    {
        TypeCode.Int32 => input.ReadInt32(),
        TypeCode.Int64 => input.ReadInt64(),
        TypeCode.Boolean => input.ReadBool(),
        TypeCode.Single => input.ReadFloat(),
        TypeCode.Double => input.ReadDouble(),
        TypeCode.String => input.ReadString(),
        _ => Read(type, input.ReadBytes().Memory),
    };

    static void WriteValue(CodedOutputStream output, int number, object? value)
    {
        // Default values are left out. Constant patterns also compare the type, so each numeric
        // type needs its own zero.
        if (value is null or 0 or 0L or false or 0f or 0d or "")
            return;
        output.WriteTag(number, WireTypeOf(value.GetType()));
        switch (value)
        {
            case int integer:
                output.WriteInt32(integer);
                break;
            case long integer:
                output.WriteInt64(integer);
                break;
            case bool flag:
                output.WriteBool(flag);
                break;
            case float fraction:
                output.WriteFloat(fraction);
                break;
            case double fraction:
                output.WriteDouble(fraction);
                break;
            case string text:
                output.WriteString(text);
                break;
            default:
                // A nested object is converted to bytes first, because its length is written in
                // front of it.
                output.WriteBytes(ByteString.CopyFrom(Write(value)));
                break;
        }
    }
}
