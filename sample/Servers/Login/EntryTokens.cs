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
    public static TimeSpan TimeToReturn { get; } = TimeSpan.FromMinutes(5);

    /// <summary>In their order. Whoever has asked for the last one may never hear of it: the ones before are good until it is used.</summary>
    readonly Dictionary<T, Pass[]> passes = [];
    readonly Lock door = new();

    /// <summary>Who is in, on the way in, or may come back.</summary>
    public IReadOnlyCollection<T> Holders
    {
        get
        {
            lock (door)
                return [.. passes.Where(holder => holder.Value.Any(IsGood)).Select(holder => holder.Key)];
        }
    }

    public string Issue(T holder)
    {
        string word = RandomNumberGenerator.GetHexString(32);
        lock (door)
            passes[holder] = [.. passes.GetValueOrDefault(holder, []).Where(IsGood), new Pass(word, IsUsed: false, clock.GetTimestamp(), timeToArrive)];
        return word;
    }

    /// <param name="returns">The holder says that it was in already.</param>
    public bool Accept(T holder, string word, bool returns)
    {
        lock (door)
        {
            var own = passes.GetValueOrDefault(holder, []);
            int place = Array.FindIndex(own, pass => IsGood(pass) && (returns || !pass.IsUsed)
                && CryptographicOperations.FixedTimeEquals(Encoding.UTF8.GetBytes(pass.Word), Encoding.UTF8.GetBytes(word)));
            if (place < 0)
                return false;
            passes[holder] = [own[place] with { IsUsed = true, Lasts = TimeSpan.MaxValue }, .. own[(place + 1)..]];
            return true;
        }
    }

    /// <summary>The holder's line is lost: it may come back for a while.</summary>
    public void Lose(T holder)
    {
        lock (door)
        {
            if (passes.TryGetValue(holder, out var own) && own[0].IsUsed)
                own[0] = own[0] with { Since = clock.GetTimestamp(), Lasts = TimeToReturn };
        }
    }

    /// <summary>The holder has left for good.</summary>
    public void End(T holder)
    {
        lock (door)
            passes.Remove(holder);
    }

    bool IsGood(Pass pass) => clock.GetElapsedTime(pass.Since) < pass.Lasts;

    /// <param name="Since">A timestamp: the hour of the machine may be put back.</param>
    sealed record Pass(string Word, bool IsUsed, long Since, TimeSpan Lasts);
}
