/*
 * Turns an instrument's bars into one flat list of notes, in the order they are written. Read
 * splits bars into words, ReadOne splits a word into pitches and length, and ReadPitch converts
 * each pitch to hertz. Any invalid word ends the whole reading with an exception.
 */
using System.Globalization;

namespace Engine.Audio;

/// <summary>A note from the text of an <see cref="Instrument"/>.</summary>
/// <param name="Pitches">In hertz. Empty for a rest.</param>
/// <param name="Beats">The length of the note.</param>
readonly record struct NoteText(float[] Pitches, float Beats)
{
    const float MinPitch = 10;
    const float MaxPitch = 14000;
    /// <summary>The index of each name is the number of semitones above C.</summary>
    const string Names = "C D EF G A B";

    /// <exception cref="InvalidDataException">A note is invalid.</exception>
    public static List<NoteText> Read(IEnumerable<string> bars)
    {
        var notes = new List<NoteText>();
        foreach (string bar in bars)
        {
            foreach (string word in bar.Split((char[])[' ', '|'], StringSplitOptions.RemoveEmptyEntries))
                notes.Add(ReadOne(word));
        }
        return notes;
    }

    static NoteText ReadOne(string word)
    {
        string[] parts = word.Split(':');
        float beats = 1;
        // Without a colon, the length stays 1 beat. The negated range also rejects NaN.
        if (parts.Length > 2 || (parts.Length == 2 && !TryRead(parts[1], out beats)) || beats is not (>= 0.001f and < 1000))
            throw new InvalidDataException($"\"{word}\" isn't a valid note");
        return new NoteText(parts[0] == "-" ? [] : [.. parts[0].Split('+').Select(ReadPitch)], beats);
    }

    static float ReadPitch(string name)
    {
        if (!TryRead(name, out float pitch))
        {
            // An empty name comes from text such as "C4+", and has no first character to look up.
            int tone = name == "" ? -1 : Names.IndexOf(name[0]);
            bool sharp = name.Length > 1 && name[1] == '#';
            if (tone < 0 || !int.TryParse(name.AsSpan(sharp ? 2 : 1), out int octave))
                throw new InvalidDataException($"\"{name}\" isn't a valid note");
            // A4 is 440 Hz and A has index 9. For "F#5", 12 * 1 + 5 + 1 - 9 = 9 semitones, about
            // 740 Hz.
            int semitonesFromA4 = 12 * (octave - 4) + tone + (sharp ? 1 : 0) - 9;
            pitch = 440 * MathF.Pow(2, semitonesFromA4 / 12f);
        }
        return pitch is >= MinPitch and <= MaxPitch
            ? pitch
            : throw new InvalidDataException($"\"{name}\" is outside of the audible range");
    }

    /// <summary>
    /// Signs and exponents aren't accepted, and the decimal separator is a point in every system
    /// language.
    /// </summary>
    static bool TryRead(string text, out float number) =>
        float.TryParse(text, NumberStyles.AllowDecimalPoint, CultureInfo.InvariantCulture, out number);
}
