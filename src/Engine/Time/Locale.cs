using System.Globalization;
using System.Runtime.InteropServices;
using static SDL.SDL3;

namespace Engine;

/// <summary>
/// The player's language and country, as the system tells them. Dates and times of day are written as the country does; the
/// program brings no cultures, and many machines have none, so everything else is written alike everywhere.
/// </summary>
public static class Locale
{
    const string UsualDate = "dd/MM/yyyy";
    const string UsualTime = "HH:mm:ss";
    const string HalfDayTime = "h:mm:ss tt";

    /// <summary>Where the day has two halves.</summary>
    const string HalfDays = "AU BD CA CO EG IN KR MY NZ PH PK PR SA US";

    static readonly (string Countries, string Pattern)[] dates =
    [
        ("PH PR US", "M/d/yyyy"),
        ("AL AM AT AZ BA BG BY CH CZ DE DK EE FI GE HR IL IS KG KZ LI LV MD ME MK NO PL RO RS RU SI SK TJ TM TR UA",
            "dd.MM.yyyy"),
        ("CL IN NL SR", "dd-MM-yyyy"),
        ("CA LT SE", "yyyy-MM-dd"),
        ("CN JP TW ZA", "yyyy/MM/dd"),
        ("HU KR MN", "yyyy.MM.dd"),
    ];

    /// <summary>Two letters.</summary>
    public static string Language { get; private set; } = "en";

    /// <summary>To be called by the program at its start.</summary>
    public static unsafe void Follow()
    {
        using var locales = SDL_GetPreferredLocales();
        if (locales is not { Count: > 0 })
            return;
        Language = Marshal.PtrToStringUTF8((nint)locales[0].language) ?? Language;
        CultureInfo.CurrentCulture = Of(Marshal.PtrToStringUTF8((nint)locales[0].country));
    }

    /// <param name="country">Two letters, or none when the system doesn't tell.</param>
    public static CultureInfo Of(string? country)
    {
        var culture = (CultureInfo)CultureInfo.InvariantCulture.Clone();
        if (country == null)
            return culture;
        var format = culture.DateTimeFormat;
        format.ShortDatePattern = dates.FirstOrDefault(row => row.Countries.Contains(country)).Pattern ?? UsualDate;
        format.LongTimePattern = HalfDays.Contains(country) ? HalfDayTime : UsualTime;
        return culture;
    }
}
