namespace Bindings;

/// <summary>The number under which a message travels.</summary>
/// <param name="Connection">The server at the other end: "game", "lobby" or "both". "none": there is no such message.</param>
sealed record MessageId(bool IsSent, string Connection, uint Number, string Name)
{
    /// <param name="line">Who sends it, the connection, the number, the name and the fields, with tabs between.</param>
    public static MessageId Parse(string line) => line.Split('\t') switch
    {
        [var sender, var connection, var number, var name, ..] => new(sender == "client", connection, uint.Parse(number), name),
        _ => throw new FormatException($"no message id: {line}"),
    };
}
