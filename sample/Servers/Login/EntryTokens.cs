using System.Security.Cryptography;
using System.Text;

namespace Servers;

/// <summary>
/// Random tokens that one server issues and another one accepts. Each is valid for a single login, and afterwards only to reconnect.
/// </summary>
public sealed class EntryTokens<T>(TimeProvider clock) where T : notnull
{
    static readonly TimeSpan timeToArrive = TimeSpan.FromMinutes(1);

    /// <summary>How long players can reconnect after they lost the connection.</summary>
    public static TimeSpan TimeToReconnect { get; } = TimeSpan.FromMinutes(5);

    /// <summary>The tokens of each holder, oldest first. A new token can get lost on its way, so older ones stay valid until it is used.</summary>
    readonly Dictionary<T, Token[]> tokens = [];

    /// <summary>Everybody who is connected, arriving, or may reconnect.</summary>
    public IReadOnlyCollection<T> Holders => [.. tokens.Where(holder => holder.Value.Any(IsValid)).Select(holder => holder.Key)];

    public string Issue(T holder)
    {
        string token = RandomNumberGenerator.GetHexString(32);
        tokens[holder] = [.. tokens.GetValueOrDefault(holder, []).Where(IsValid), new Token(token, IsUsed: false, clock.GetTimestamp(), timeToArrive)];
        return token;
    }

    /// <param name="isReconnect">Whether the client says that it was connected before.</param>
    public bool Accept(T holder, string token, bool isReconnect)
    {
        var ownTokens = tokens.GetValueOrDefault(holder, []);
        int index = Array.FindIndex(ownTokens, issued => IsValid(issued) && (isReconnect || !issued.IsUsed)
            && CryptographicOperations.FixedTimeEquals(Encoding.UTF8.GetBytes(issued.Value), Encoding.UTF8.GetBytes(token)));
        if (index < 0)
            return false;
        tokens[holder] = [ownTokens[index] with { IsUsed = true, Lifetime = TimeSpan.MaxValue }, .. ownTokens[(index + 1)..]];
        return true;
    }

    /// <summary>The holder has lost the connection, and can reconnect for a while.</summary>
    public void Disconnect(T holder)
    {
        if (tokens.TryGetValue(holder, out var ownTokens) && ownTokens[0].IsUsed)
            ownTokens[0] = ownTokens[0] with { Since = clock.GetTimestamp(), Lifetime = TimeToReconnect };
    }

    public void Revoke(T holder) => tokens.Remove(holder);

    bool IsValid(Token token) => clock.GetElapsedTime(token.Since) < token.Lifetime;

    /// <param name="Since">A timestamp, because the system clock can change.</param>
    sealed record Token(string Value, bool IsUsed, long Since, TimeSpan Lifetime);
}
