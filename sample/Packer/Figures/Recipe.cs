using System.Text.RegularExpressions;

namespace Packer.Figures;

/// <summary>The difference between a part's animated position and its normal one.</summary>
/// <param name="Turn">In degrees, clockwise.</param>
/// <param name="Picture">The expression to show. If null, the default look.</param>
readonly record struct Pose(float X, float Y, float Turn, float ScaleX, float ScaleY, string? Picture)
{
    public static readonly Pose Rest = new(0, 0, 0, 1, 1, null);
}

/// <summary>
/// The animation of a part as a list of keys: "0 | 8 y-3 r4 | 14 =blink". A key has the number of a frame and the differences
/// from the normal position: x, y, r (degrees, clockwise), s, sx, sy. It can also have =picture, which stays until the next
/// key. The part moves smoothly between keys and never beyond them.
/// </summary>
sealed partial class Recipe
{
    readonly List<Key> keys = [];

    /// <exception cref="FormatException">The text isn't a valid recipe.</exception>
    public Recipe(string text)
    {
        foreach (string key in text.Split('|', StringSplitOptions.TrimEntries))
        {
            string[] words = key.Split(' ', StringSplitOptions.RemoveEmptyEntries);
            keys.Add(new Key(float.Parse(words[0]), words[1..].Aggregate(Pose.Rest, Apply)));
        }
    }

    /// <summary>All expressions that the recipe uses.</summary>
    public IEnumerable<string> Pictures => keys.Select(key => key.Pose.Picture).OfType<string>();

    /// <param name="length">
    /// The number of frames in the whole animation. A loop continues from the last key to the first one.
    /// </param>
    public Pose At(float frame, int length, bool loop)
    {
        int keyIndex = keys.FindLastIndex(key => key.Frame <= frame);
        var from = KeyAt(keyIndex);
        var span = new Span(KeyAt(keyIndex - 1), from, KeyAt(keyIndex + 1), KeyAt(keyIndex + 2));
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
            throw new FormatException($"\"{word}\" isn't valid in a recipe");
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

    /// <summary>
    /// The movement between two keys. The keys before and after them determine the speed at both ends.
    /// </summary>
    readonly record struct Span(Key Before, Key From, Key To, Key After)
    {
        /// <param name="read">Returns the value that is wanted, such as the x coordinate.</param>
        public float Value(float frame, Func<Pose, float> read)
        {
            float start = read(From.Pose);
            float end = read(To.Pose);
            float length = To.Frame - From.Frame;
            if (length <= 0 || start == end)
                return start;
            float slope = (end - start) / length;
            float startSpeed = Tangent(Slope(Before, From, read), slope) * length;
            float endSpeed = Tangent(slope, Slope(To, After, read)) * length;
            float t = Math.Clamp((frame - From.Frame) / length, 0, 1);
            float t2 = t * t;
            float t3 = t2 * t;
            return start * (2 * t3 - 3 * t2 + 1) + startSpeed * (t3 - 2 * t2 + t) + end * (3 * t2 - 2 * t3) + endSpeed * (t3 - t2);
        }

        static float Slope(Key a, Key b, Func<Pose, float> read) =>
            b.Frame > a.Frame ? (read(b.Pose) - read(a.Pose)) / (b.Frame - a.Frame) : 0;

        /// <summary>
        /// Returns the speed at a key. It is 0 where the direction changes, so that the part doesn't move beyond the key.
        /// </summary>
        static float Tangent(float before, float after) => before * after <= 0 ? 0 : 2 * before * after / (before + after);
    }
}
