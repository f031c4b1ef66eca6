using System.Reflection;
using Google.Protobuf;
using Google.Protobuf.Reflection;
using Tovrin;

namespace Game.Tests;

/// <summary>A session in which players act at random, and what must always be true.</summary>
interface IRandomSession : IDisposable
{
    /// <param name="chance">Determines the action. The same seed always leads to the same action.</param>
    /// <returns>A description of the action, for the report of a failure.</returns>
    string DoRandomAction(Random chance);

    /// <summary>Fails if a rule is broken that must hold after every action.</summary>
    void Check();
}

/// <summary>Plays random sessions. If one fails, it finds and reports the fewest actions that still cause the failure.</summary>
static class RandomPlay
{
    static readonly int[] unusualNumbers = [0, 0, -1, 1, 2, 3, 7, 100, int.MaxValue, int.MinValue];

    /// <param name="start">Creates the same world each time.</param>
    public static void Run(int seed, int actions, Func<IRandomSession> start)
    {
        int[] all = [.. Enumerable.Range(0, actions)];
        if (Try(seed, all, start) is not { } failure)
            return;
        var (smallest, remaining) = (failure, all[..failure.Done.Count]);

        // Leave out parts without which the session still fails: at first halves, in the end single actions.
        for (int part = remaining.Length / 2; part > 0; part = part == 1 ? 0 : (part + 1) / 2)
        {
            for (int from = 0; from < remaining.Length;)
            {
                int[] fewer = [.. remaining[..from], .. remaining[Math.Min(from + part, remaining.Length)..]];
                if (Try(seed, fewer, start) is { } shorter)
                    (smallest, remaining) = (shorter, fewer[..shorter.Done.Count]);
                else
                    from += part;
            }
        }
        Assert.Fail($"Session {seed} failed: {smallest.What}\nafter {string.Join("\nthen ", smallest.Done)}\nThe original failure: {failure.What}");
    }

    /// <summary>Creates a request, filled with values that its sender might know, or with nonsense.</summary>
    /// <param name="known">Returns a value that fits a field, or null.</param>
    public static IMessage RandomMessage(ClientMessageID id, Random chance, Func<FieldDescriptor, object?> known)
    {
        string name = id.ToString();
        var type = typeof(ClientMessageID).Assembly.GetTypes()
            .First(type => type.Namespace == "Tovrin" && type.Name.Replace("_", "").Equals(name, StringComparison.OrdinalIgnoreCase));
        return Fill((IMessage)Activator.CreateInstance(type)!, chance, known);
    }

    static IMessage Fill(IMessage message, Random chance, Func<FieldDescriptor, object?> known)
    {
        foreach (var field in message.Descriptor.Fields.InFieldNumberOrder())
        {
            if (field.IsMap || chance.Next(8) == 0)
                continue;
            if (!field.IsRepeated)
            {
                field.Accessor.SetValue(message, Value(field, chance, known));
                continue;
            }
            var list = (System.Collections.IList)field.Accessor.GetValue(message);
            for (int i = chance.Next(4); i > 0; i--)
                list.Add(Value(field, chance, known));
        }
        return message;
    }

    static object Value(FieldDescriptor field, Random chance, Func<FieldDescriptor, object?> known)
    {
        if (field.FieldType == FieldType.Message)
            return Fill((IMessage)Activator.CreateInstance(field.MessageType.ClrType)!, chance, known);
        int unusual = unusualNumbers[chance.Next(unusualNumbers.Length)];
        object value = (chance.Next(5) == 0 ? null : known(field)) ?? unusual;
        return field.FieldType switch
        {
            FieldType.String => value as string ?? $"{value}",
            FieldType.Bool => chance.Next(2) == 0,
            FieldType.Enum => Enum.ToObject(field.EnumType.ClrType, value is int or uint ? Convert.ToInt32(value) : unusual),
            FieldType.Bytes => ByteString.Empty,
            FieldType.Float => Convert.ToSingle(value is string ? unusual : value),
            FieldType.Double => Convert.ToDouble(value is string ? unusual : value),
            FieldType.Int64 or FieldType.SInt64 => value is string ? unusual : value is ulong id ? (long)id : Convert.ToInt64(value),
            FieldType.UInt64 => value is ulong id ? id : value is string ? 0 : unchecked((ulong)Convert.ToInt64(value)),
            FieldType.UInt32 => value is ulong id ? unchecked((uint)id) : value is string ? 0 : unchecked((uint)Convert.ToInt64(value)),
            _ => value is ulong id ? unchecked((int)id) : value is string ? unusual : unchecked((int)Convert.ToInt64(value)),
        };
    }

    /// <returns>The failure and the actions before it; null if there was none.</returns>
    static (string What, List<string> Done)? Try(int seed, int[] actions, Func<IRandomSession> start)
    {
        var done = new List<string>();
        try
        {
            using var session = start();
            foreach (int action in actions)
            {
                done.Add("?"); // stays if the action itself throws an exception
                done[^1] = session.DoRandomAction(new Random(HashCode(seed, action)));
                session.Check();
            }
            return null;
        }
        catch (Exception e)
        {
            return (e is Xunit.Sdk.IAssertionException ? e.Message : e.ToString(), done);
        }
    }

    /// <summary>
    /// Gives each action its own seed, so that the action stays the same when others are left out. The bits are mixed, because similar
    /// seeds would give similar random numbers.
    /// </summary>
    static int HashCode(int seed, int action)
    {
        ulong mixed = ((ulong)(uint)seed << 32 | (uint)action) * 0x9E3779B97F4A7C15;
        mixed = (mixed ^ mixed >> 30) * 0xBF58476D1CE4E5B9;
        mixed = (mixed ^ mixed >> 27) * 0x94D049BB133111EB;
        return (int)(mixed >> 33);
    }
}
