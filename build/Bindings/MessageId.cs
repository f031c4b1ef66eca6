namespace Bindings;

/// <summary>The id of a message.</summary>
/// <param name="Connection">The server: "game", "lobby" or "both". "none" if no schema defines the message.</param>
sealed record MessageId(bool IsSent, string Connection, uint Number, string Name)
{
    /// <param name="line">The sender, connection, number, name and fields, separated by tabs.</param>
    public static MessageId Parse(string line) => line.Split('\t') switch
    {
        [var sender, var connection, var number, var name, ..] => new(sender == "client", connection, uint.Parse(number), name),
        _ => throw new FormatException($"no message id: {line}"),
    };
}
