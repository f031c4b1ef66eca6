using System.Text.RegularExpressions;

namespace Packer.Figures;

/// <summary>How a part differs from its place at rest at one moment.</summary>
/// <param name="Turn">In degrees, clockwise.</param>
/// <param name="Picture">The expression that it shows, or null for its usual look.</param>
readonly record struct Pose(float X, float Y, float Turn, float ScaleX, float ScaleY, string? Picture)
{
    public static readonly Pose Rest = new(0, 0, 0, 1, 1, null);
}

/// <summary>
/// The motion of one part, written as keys: "0 | 8 y-3 r4 | 14 =blink". A key is a frame's number and what differs from rest
/// there: x, y, r (degrees, clockwise), s, sx, sy, and =picture, which stays until the next key. Between keys the part moves
/// smoothly and never past a key.
/// </summary>
sealed partial class Recipe
{
    readonly List<Key> keys = [];

    /// <exception cref="FormatException">It says something that recipes can't say.</exception>
    public Recipe(string text)
    {
        foreach (string key in text.Split('|', StringSplitOptions.TrimEntries))
        {
            string[] words = key.Split(' ', StringSplitOptions.RemoveEmptyEntries);
            keys.Add(new Key(float.Parse(words[0]), words[1..].Aggregate(Pose.Rest, Apply)));
        }
    }

    /// <summary>All expressions that it shows somewhere.</summary>
    public IEnumerable<string> Pictures => keys.Select(key => key.Pose.Picture).OfType<string>();

    /// <param name="length">Frames of the whole animation; a loop runs from the last key back into the first one.</param>
    public Pose At(float frame, int length, bool loop)
    {
        int place = keys.FindLastIndex(key => key.Frame <= frame);
        var from = KeyAt(place);
        var span = new Span(KeyAt(place - 1), from, KeyAt(place + 1), KeyAt(place + 2));
        return new Pose(
            span.Value(frame, pose => pose.X), span.Value(frame, pose => pose.Y), span.Value(frame, pose => pose.Turn),
            span.Value(frame, pose => pose.ScaleX), span.Value(frame, pose => pose.ScaleY), from.Pose.Picture);

        Key KeyAt(int index)
        {
            if (!loop)
                return keys[Math.Clamp(index, 0, keys.Count - 1)];
            int round = (int)MathF.Floor(index / (float)keys.Count);
            var key = keys[index - round * keys.Count];
            return key with { Frame = key.Frame + round * length };
        }
    }

    static Pose Apply(Pose pose, string word)
    {
        if (word[0] == '=')
            return pose with { Picture = word[1..] };
        var change = Change().Match(word);
        if (!change.Success)
            throw new FormatException($"A recipe can't say \"{word}\"");
        float value = float.Parse(change.Groups["value"].Value);
        return change.Groups["what"].Value switch
        {
            "x" => pose with { X = value },
            "y" => pose with { Y = value },
            "r" => pose with { Turn = value },
            "sx" => pose with { ScaleX = value },
            "sy" => pose with { ScaleY = value },
            _ => pose with { ScaleX = value, ScaleY = value },
        };
    }

    [GeneratedRegex(@"^(?<what>sx|sy|s|x|y|r)(?<value>-?\d*\.?\d+)$")]
    private static partial Regex Change();

    readonly record struct Key(float Frame, Pose Pose);

    /// <summary>The way from one key to the next, with those around it, which say how fast it is entered and left.</summary>
    readonly record struct Span(Key Before, Key From, Key To, Key After)
    {
        public float Value(float frame, Func<Pose, float> part)
        {
            float start = part(From.Pose);
            float end = part(To.Pose);
            float length = To.Frame - From.Frame;
            if (length <= 0 || start == end)
                return start;
            float slope = (end - start) / length;
            float leave = Tangent(Slope(Before, From, part), slope) * length;
            float arrive = Tangent(slope, Slope(To, After, part)) * length;
            float t = Math.Clamp((frame - From.Frame) / length, 0, 1);
            float t2 = t * t;
            float t3 = t2 * t;
            return start * (2 * t3 - 3 * t2 + 1) + leave * (t3 - 2 * t2 + t) + end * (3 * t2 - 2 * t3) + arrive * (t3 - t2);
        }

        static float Slope(Key a, Key b, Func<Pose, float> part) =>
            b.Frame > a.Frame ? (part(b.Pose) - part(a.Pose)) / (b.Frame - a.Frame) : 0;

        /// <summary>Flat at a turning point, so that nothing overshoots.</summary>
        static float Tangent(float before, float after) => before * after <= 0 ? 0 : 2 * before * after / (before + after);
    }
}
