/*
 * Writes the C# source of the class that receives the messages of one connection. Source fills a
 * template: all messages are registered in the constructor, but only those that the client
 * receives get a case in DealProtocol and a set of members. In the generated class, DealProtocol
 * returns false for an unknown id, so a caller can tell that the message belongs elsewhere. For a
 * known id it calls the message's ON_ method and returns whether there is a connection.
 */
namespace Bindings;

/// <summary>
/// Generates the protocol class of a connection. For each message that the client receives, it has methods which subclasses override and
/// scripts can replace.
/// </summary>
sealed class ProtocolClass(string name, string subject, MessageId[] messages)
{
    readonly MessageId[] received = [.. messages.Where(message => !message.IsSent)];

    /// <summary>
    /// With two dollar signs, only double braces insert a value, so the braces of the generated
    /// code can be written as they are.
    /// </summary>
    public string Source() => $$"""
        #nullable enable
        using Google.Protobuf;
        using Tovrin;

        namespace Game;

        /// <summary>Handles {{subject}}: calls the methods of each message, and raises its event.</summary>
        public abstract class {{name}} : GProtocol
        {
            protected {{name}}()
            {
        {{Each(messages.OrderByDescending(message => message.IsSent), Registration)}}
            }

            public override bool DealProtocol(ProtocolStruct frame)
            {
                // Without a connection, messages can't be parsed: the methods below only log that.
                bool attached = Connect != null;
                switch (frame.protoId)
                {
        {{Each(received, Case)}}
                    default:
                        return false;
                }
                return attached;
            }
        {{Each(received, Members)}}

            // Does nothing, but scripts can replace it to log all messages.
            void PrintLog(IMessage message) { }
        }

        """;

    /// <summary>
    /// Adds no line break at the end, since the template has one after each placeholder. Without
    /// messages the result is empty, and the switch keeps just its default case.
    /// </summary>
    static string Each(IEnumerable<MessageId> messages, Func<MessageId, string> write) =>
        string.Join('\n', messages.Select(write));

    static string Registration(MessageId message) =>
        $"        SendProtocol.RegisterCmd({message.Number}, {message.Name}.Parser);";

    /// <summary>
    /// The number is written as a literal, so two received messages with the same number in one
    /// class would be a compile error.
    /// </summary>
    static string Case(MessageId message) => $"""
                    case {message.Number}:
                        ON_{message.Name}(frame);
                        break;
        """;

    /// <summary>
    /// Both ON_ methods share a name and differ in their parameter. The one for the frame isn't
    /// virtual, so the order is fixed: parse, print, handle, dispatch. A message that can't be
    /// parsed is null and reaches none of the later steps.
    /// </summary>
    static string Members(MessageId message) => $$"""

            protected void ON_{{message.Name}}(ProtocolStruct frame)
            {
                var message = ProtocolStructToProtoBuf<{{message.Name}}>(frame);
                if (message == null)
                    return;
                Print_{{message.Name}}(message);
                ON_{{message.Name}}(message);
                if (NeedDispatch_{{message.Name}}(message))
                    DispatchNetMsg(frame.protoId, message);
            }

            protected virtual void ON_{{message.Name}}({{message.Name}} message) { }

            protected virtual bool NeedDispatch_{{message.Name}}({{message.Name}} message) => true;

            protected virtual void Print_{{message.Name}}({{message.Name}} message) => PrintLog(message);
        """;
}
