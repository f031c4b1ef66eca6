using System.Security.Cryptography;
using System.Text;

namespace Servers;

/// <summary>
/// Tokens, random words by which one server knows whom another one has let in. Each opens the door once; after that it is good
/// only for who comes back after the line was lost.
/// </summary>
public sealed class EntryTokens<T>(TimeProvider clock) where T : notnull
{
    static readonly TimeSpan timeToArrive = TimeSpan.FromMinutes(1);

    /// <summary>Whose line is lost can come back for so long.</summary>
    public static TimeSpan TimeToReconnect { get; } = TimeSpan.FromMinutes(5);

    /// <summary>In their order. Whoever has asked for the last one may never hear of it: the ones before are good until it is used.</summary>
    readonly Dictionary<T, Token[]> tokens = [];
    readonly Lock gate = new();

    /// <summary>Who is in, on the way in, or may come back.</summary>
    public IReadOnlyCollection<T> Holders
    {
        get
        {
            lock (gate)
                return [.. tokens.Where(holder => holder.Value.Any(IsValid)).Select(holder => holder.Key)];
        }
    }

    public string Issue(T holder)
    {
        string token = RandomNumberGenerator.GetHexString(32);
        lock (gate)
            tokens[holder] = [.. tokens.GetValueOrDefault(holder, []).Where(IsValid),
                new Token(token, IsUsed: false, clock.GetTimestamp(), timeToArrive)];
        return token;
    }

    /// <param name="isReconnect">The holder says that it was in already.</param>
    public bool Accept(T holder, string token, bool isReconnect)
    {
        lock (gate)
        {
            var own = tokens.GetValueOrDefault(holder, []);
            int place = Array.FindIndex(own, known => IsValid(known) && (isReconnect || !known.IsUsed)
                && CryptographicOperations.FixedTimeEquals(Encoding.UTF8.GetBytes(known.Value), Encoding.UTF8.GetBytes(token)));
            if (place < 0)
                return false;
            tokens[holder] = [own[place] with { IsUsed = true, Lasts = TimeSpan.MaxValue }, .. own[(place + 1)..]];
            return true;
        }
    }

    /// <summary>The holder's line is lost: it may come back for a while.</summary>
    public void Disconnect(T holder)
    {
        lock (gate)
        {
            if (tokens.TryGetValue(holder, out var own) && own[0].IsUsed)
                own[0] = own[0] with { Since = clock.GetTimestamp(), Lasts = TimeToReconnect };
        }
    }

    /// <summary>The holder has left for good.</summary>
    public void Revoke(T holder)
    {
        lock (gate)
            tokens.Remove(holder);
    }

    bool IsValid(Token token) => clock.GetElapsedTime(token.Since) < token.Lasts;

    /// <param name="Since">A timestamp: the hour of the machine may be put back.</param>
    sealed record Token(string Value, bool IsUsed, long Since, TimeSpan Lasts);
}
