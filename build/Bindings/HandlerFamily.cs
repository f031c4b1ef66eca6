/*
 * Builds the C# source of an abstract protocol class from a list of messages. The constructor in
 * that source registers the parsers of all messages, while its switch and its members cover only
 * the received ones. A frame goes from DealProtocol to the ON_ method of its message, which parses
 * it, prints it, calls the overload that subclasses override, and dispatches the message if
 * NeedDispatch_ agrees. Source puts the parts together with Each, which writes one piece of text
 * per message.
 */
namespace Bindings;

/// <summary>
/// The source of a class that knows the ids of some messages and gives each received one members of its own name, which
/// subclasses override and scripts replace.
/// </summary>
sealed class HandlerFamily(string name, string subject, MessageId[] messages)
{
    /// <summary>
    /// Each number and name may occur only once here: a second would give the generated class a
    /// duplicate case label or duplicate methods, and it wouldn't compile.
    /// </summary>
    readonly MessageId[] received = [.. messages.Where(message => !message.IsSent)];

    /// <summary>
    /// Inserted text isn't indented again, so the placeholders for lists stand at the left edge and
    /// each piece brings its own indentation.
    /// </summary>
    public string Source() => $$"""
        #nullable enable
        using Google.Protobuf;
        using Tovrin;

        namespace Game;

        /// <summary>Reads {{subject}}, and takes each through its members to its event.</summary>
        public abstract class {{name}} : GProtocol
        {
            protected {{name}}()
            {
        {{Each(messages.OrderByDescending(message => message.IsSent), Registration)}}
            }

            public override bool DealProtocol(ProtocolStruct frame)
            {
                // Without a connection there is nothing to read with: the members below only write that to the log.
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

            void PrintLog(IMessage message) { }
        }

        """;

    static string Each(IEnumerable<MessageId> messages, Func<MessageId, string> write) =>
        string.Join('\n', messages.Select(write));

    /// <summary>
    /// The sort in Source puts sent messages first and keeps the given order otherwise. A message
    /// Foo with number 12 becomes "SendProtocol.RegisterCmd(12, Foo.Parser);".
    /// </summary>
    static string Registration(MessageId message) =>
        $"        SendProtocol.RegisterCmd({message.Number}, {message.Name}.Parser);";

    static string Case(MessageId message) => $"""
                    case {message.Number}:
                        ON_{message.Name}(frame);
                        break;
        """;

    /// <summary>
    /// Starts with an empty line, which separates the members of one message from those before.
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
