/*
 * Checks that messages have the right wire format, and that clearing and pooling them leaves no
 * old data behind. The format tests take their rows from MessageExamples, while the test of nested
 * messages builds its own with Filled and Empty, which walk the descriptors of all message types.
 * The pool tests use state that outlives a message: messages of a type share one pool, and parsers
 * take from it too. Counts of a pool therefore depend on what earlier code has put there or taken
 * out.
 */
using System.Collections;
using Clientsave;
using Google.Protobuf;
using Google.Protobuf.Reflection;
using Protocol;
using Tovrin;

namespace Game.Tests;

public class MessageTests
{
    /// <summary>Field 32767, which isn't in any schema, with the value 5.</summary>
    static readonly byte[] UnknownField = [0xF8, 0xFF, 0x0F, 0x05];

    [Theory]
    [MemberData(nameof(MessageExamples.All), MemberType = typeof(MessageExamples))]
    public void ExampleMessage_HasTheExpectedBytes(string name, string hex, string fields)
    {
        MessageDescriptor type = Schemas.Message(name);
        ByteString bytes = ByteString.CopyFrom(Convert.FromHexString(hex.Replace(" ", "")));
        // The default parser rejects unknown names, so a row also fails if a field is renamed.
        IMessage message = JsonParser.Default.Parse(fields, type);

        Assert.Equal(bytes, message.ToByteString());
        Assert.Equal(message, type.Parser.ParseFrom(bytes));
    }

    [Theory]
    [MemberData(nameof(MessageExamples.All), MemberType = typeof(MessageExamples))]
    public void ClearedMessage_IsReadLikeANewOne(string name, string hex, string fields)
    {
        ByteString bytes = ByteString.CopyFrom([.. Convert.FromHexString(hex.Replace(" ", "")), .. UnknownField]);
        IMessage message = JsonParser.Default.Parse(fields, Schemas.Message(name));
        // Clear must drop unknown fields too. If this one stayed, it would be there twice after
        // the bytes are merged, and the message would differ from the clone.
        message.MergeFrom(UnknownField);
        // IMessage itself has no Clone, so the call is bound to the concrete type at run time. The
        // copy is made before Clear and keeps the expected content.
        IMessage clone = ((dynamic)message).Clone();

        ((IClear)message).Clear();

        message.MergeFrom(bytes);
        Assert.Equal(clone, message);
        Assert.Equal(bytes, clone.ToByteString());
    }

    [Fact]
    public void ClearedMessage_KeepsEmptyNestedMessages()
    {
        Assert.All(Schemas.Messages, type =>
        {
            // Depth 2 gives nested messages that have nested messages themselves, so Clear must
            // reach more than one level.
            IMessage message = Filled(type, depth: 2);
            IMessage clone = type.Parser.ParseFrom(message.ToByteString());
            Assert.Equal(message, clone);

            ((IClear)message).Clear();

            // Comparing with Empty requires that nested messages are still present but have no
            // values. A null in their place would count as a difference.
            Assert.Equal(Empty(type, depth: 2), message);
        });
    }

    /// <summary>A leftover nested message would look as if the server had sent it.</summary>
    [Fact]
    public void MessageFromThePool_IsEmpty()
    {
        var spare = new Server_Prop { Avatar = new Avatar() };
        spare.PushToPool();
        var received = Server_Prop.Parser.ParseFrom(ByteString.Empty);
        // Shows that the parser took its message from the pool. With a new message, the null check
        // below would prove nothing.
        Assert.Same(spare, received);
        Assert.Null(received.Avatar);
    }

    [Fact]
    public void ClearedMessage_LeavesItsFormerPartsUnchanged()
    {
        var picture = ByteString.CopyFromUtf8("picture");
        var rank = new RankMsg { PlayerNation = picture };
        var skin = new AvatarSkin { Part = 7 };
        var avatar = new Avatar { Avatarlist = { skin } };
        var property = new Server_Prop { Avatar = avatar };

        rank.Clear();
        property.Clear();
        Assert.Equal("picture", picture.ToStringUtf8());
        // The property still has an avatar, but an empty one, while the former avatar keeps its
        // skin. They must be two objects, so whoever holds the old avatar doesn't notice the
        // clearing.
        Assert.Empty(property.Avatar.Avatarlist);
        Assert.Equal([skin], avatar.Avatarlist);

        // Clearing the avatar empties its list but must not clear the skins that were in it.
        avatar.Clear();
        Assert.Equal(7u, skin.Part);
    }

    [Fact]
    public void PooledMessages_AreReusedInReverseOrder()
    {
        var pool = new MessagePool<TestMessage>();
        TestMessage first = pool.Get();
        TestMessage second = pool.Get();
        Assert.Equal(0, pool.Count);

        pool.Push(first);
        pool.Push(second);
        second.PushToPool(); // It is there already: all pools of a type share their messages.
        Assert.Equal(2, TestMessage.PoolCount);

        // Pushed last, so taken first. The parser, ZGet and GetFromPool all draw from the shared
        // pool, which is empty by the third call.
        Assert.Same(second, TestMessage.Parser.ParseFrom(ByteString.Empty));
        Assert.Same(first, TestMessage.ZGet());
        Assert.NotSame(first, second.GetFromPool());
    }

    [Fact]
    public void MessageWithoutCaching_DoesNotReturnToThePool()
    {
        var uncached = new AirWallConfig { AllowCache = false };
        uncached.PushToPool();
        Assert.Equal(0, AirWallConfig.PoolCount);

        var spare = new AirWallConfig();
        spare.PushToPool();
        // A message that doesn't allow caching also bypasses the pool when it asks for another
        // one, so the spare stays there and the count remains 1.
        Assert.NotSame(spare, uncached.GetFromPool());
        Assert.Equal(1, AirWallConfig.PoolCount);
    }

    /// <summary>Creates a message without values, but with nested messages up to the given depth.</summary>
    static IMessage Empty(MessageDescriptor type, int depth)
    {
        IMessage message = type.Parser.ParseFrom(ByteString.Empty);
        foreach (FieldDescriptor field in type.Fields.InDeclarationOrder())
        {
            // Repeated fields are skipped because a cleared list has no elements. The depth ends
            // the recursion for types that contain themselves, and must match the depth given to
            // Filled.
            if (field.FieldType == FieldType.Message && !field.IsRepeated && depth > 0)
                field.Accessor.SetValue(message, Empty(field.MessageType, depth - 1));
        }
        return message;
    }

    /// <summary>Creates a message with values in all fields, including nested messages up to the given depth.</summary>
    static IMessage Filled(MessageDescriptor type, int depth)
    {
        IMessage message = type.Parser.ParseFrom(ByteString.Empty);
        foreach (FieldDescriptor field in type.Fields.InDeclarationOrder())
        {
            // At the last level only nested messages are left out; plain fields still get values.
            if (field.FieldType == FieldType.Message && depth == 0)
                continue;
            if (field.IsRepeated)
            {
                ((IList)field.Accessor.GetValue(message)).Add(Value(field, depth));
            }
            else
            {
                field.Accessor.SetValue(message, Value(field, depth));
            }
        }
        return message;
    }

    /// <summary>
    /// Values differ from the defaults, because a default would look the same before and after
    /// clearing. Their types must fit the field exactly, since boxed numbers aren't converted: 3u
    /// for UInt32, 3L for Int64. Enums get the number 3 whether or not it has a name.
    /// </summary>
    static object Value(FieldDescriptor field, int depth) => field.FieldType switch
    {
        FieldType.Message => Filled(field.MessageType, depth - 1),
        FieldType.String => "text",
        FieldType.Bytes => ByteString.CopyFromUtf8("bytes"),
        FieldType.Bool => true,
        FieldType.Float => 1.5f,
        FieldType.Double => 1.5,
        FieldType.UInt32 => 3u,
        FieldType.Int64 => 3L,
        FieldType.UInt64 => 3ul,
        FieldType.Enum => Enum.ToObject(field.EnumType.ClrType, 3),
        _ => 3,
    };
}
