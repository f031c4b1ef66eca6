/*
 * Writes partial classes that add pooling to the message classes generated by protoc. The public
 * Write sets up the namespace of a schema, and the private one writes a class per message and
 * calls itself for nested messages. Each class gets ResetFields, with one statement per field from
 * Reset. Only classes with single message fields also get CreateEmpty and Clear. The names of
 * namespaces, classes and properties must match protoc's exactly, or the parts won't form one
 * class.
 */
using Google.Protobuf.Reflection;
using FieldType = Google.Protobuf.Reflection.FieldDescriptorProto.Types.Type;

namespace Pooling;

/// <summary>Generates the base and the clearing methods of message classes, so that they can be pooled.</summary>
sealed class PooledClasses(TextWriter output)
{
    public void Write(FileDescriptorProto schema)
    {
        // An option that is missing or empty falls back to the package: "some.pack" becomes
        // "Some.Pack".
        string space = schema.Options?.CsharpNamespace is { Length: > 0 } given ? given : Names.Pascal(schema.Package);
        output.WriteLine("#pragma warning disable 8981 // names in small letters");
        if (space.Length > 0)
            output.WriteLine($"namespace {space};");
        Write(schema.MessageType);
    }

    /// <summary>
    /// The generated ResetFields resets a message to the state of a new one. Clear does the same, but leaves an empty message wherever
    /// there was one, at all levels.
    /// </summary>
    void Write(IEnumerable<DescriptorProto> messages)
    {
        foreach (var message in messages)
        {
            // The brace of the class stays open here, since CreateEmpty, Clear and the nested
            // classes still have to go inside. It is closed at the end of the loop.
            output.WriteLine($$"""

                partial class {{message.Name}} : global::Protocol.Pooled<{{message.Name}}>
                {
                    internal override void ResetFields()
                    {
                        {{Lines(message.Field.Select(field => Reset(message, field)))}}
                        _unknownFields = null;
                        OnClear();
                    }

                    /// <summary>Clears members that aren't fields of the schema.</summary>
                    partial void OnClear();
                """);
            // Repeated fields are left out, because clearing them leaves no messages behind. A
            // class without any of these fields keeps the CreateEmpty and Clear that it inherits.
            string[] messageFields = [.. message.Field.Where(IsMessage).Select(field => Names.Property(message, field))];
            if (messageFields.Length > 0)
            {
                // In the generated Clear, CreateEmpty has to run first, as ResetFields sets the
                // message fields to null and their shape would be lost. MergeFrom then puts the
                // empty messages back. A field that was null stays null, which also ends the
                // recursion.
                output.WriteLine($$"""
                        internal override {{message.Name}} CreateEmpty() => new()
                        {
                            {{Lines(messageFields.Select(name => $"{name} = {name}?.CreateEmpty(),"))}}
                        };

                        public override void Clear()
                        {
                            var empty = CreateEmpty();
                            ResetFields();
                            MergeFrom(empty);
                        }
                    """);
            }
            if (message.NestedType.Count > 0)
            {
                // Protoc puts nested messages into a static class Types, so their other parts must
                // be there too.
                output.WriteLine("public static partial class Types {");
                Write(message.NestedType);
                output.WriteLine("}");
            }
            output.WriteLine("}");
        }
    }

    /// <summary>
    /// The eight spaces match the indentation of the placeholders in both templates.
    /// </summary>
    static string Lines(IEnumerable<string> statements) => string.Join("\n        ", statements);

    static bool IsMessage(FieldDescriptorProto field) =>
        field.Type == FieldType.Message && field.Label != FieldDescriptorProto.Types.Label.Repeated;

    /// <summary>Returns the statement that resets a field.</summary>
    static string Reset(DescriptorProto message, FieldDescriptorProto field)
    {
        // The compiler of schemas also puts each "optional" field of proto3 into a oneof of its
        // own, so those are refused as well.
        if (field.HasOneofIndex)
            throw new NotSupportedException($"{message.Name}.{field.Name} is in a oneof, which pooled messages don't support yet");
        string name = Names.Property(message, field);
        if (field.Label == FieldDescriptorProto.Types.Label.Repeated)
            return $"{name}.Clear();";
        // Strings and bytes need an empty value because protoc's setters throw on null. For the
        // other types the default is right: zero, false, or null for a message.
        return field.Type switch
        {
            FieldType.String => $"{name} = \"\";",
            FieldType.Bytes => $"{name} = global::Google.Protobuf.ByteString.Empty;",
            _ => $"{name} = default;",
        };
    }
}
