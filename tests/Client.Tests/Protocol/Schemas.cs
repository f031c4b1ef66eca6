/*
 * Collects the descriptors of the generated schema files by reflection, flattens their messages,
 * and offers lookups by name for the tests.
 */
using System.Reflection;
using Google.Protobuf.Reflection;
using Tovrin;

namespace Game.Tests;

static class Schemas
{
    /// <summary>
    /// Must stay above Messages, because static fields are initialized in the order of their
    /// declaration.
    /// </summary>
    public static readonly FileDescriptor[] Files =
    [
        .. from type in typeof(TovrinReflection).Assembly.GetTypes()
           where type.Name.EndsWith("Reflection")
           select (FileDescriptor)type.GetProperty("Descriptor", BindingFlags.Public | BindingFlags.Static)!.GetValue(null)!,
    ];

    public static readonly MessageDescriptor[] Messages = [.. Files.SelectMany(file => file.MessageTypes).SelectMany(WithNested)];

    /// <summary>
    /// Throws when the name is missing or occurs twice, so a mistyped name can't pass as an empty
    /// file.
    /// </summary>
    public static FileDescriptor File(string name) => Files.Single(file => file.Name == name);

    public static MessageDescriptor Message(string fullName) => Messages.Single(message => message.FullName == fullName);

    /// <summary>
    /// Recursion reaches any depth, and a message comes before those nested in it.
    /// </summary>
    static IEnumerable<MessageDescriptor> WithNested(MessageDescriptor message) =>
        message.NestedTypes.SelectMany(WithNested).Prepend(message);
}
