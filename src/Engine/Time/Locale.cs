using System.Globalization;
using System.Runtime.InteropServices;
using static SDL.SDL3;

namespace Engine;

/// <summary>
/// The player's language and country, according to the system. Only dates and times use the country's format; numbers look the
/// same everywhere. .NET's cultures aren't used because the required data is missing on many machines.
/// </summary>
public static class Locale
{
    const string DefaultDate = "dd/MM/yyyy";
    const string DefaultTime = "HH:mm:ss";
    const string TwelveHourTime = "h:mm:ss tt";

    /// <summary>Countries that use a 12-hour clock.</summary>
    const string TwelveHourCountries = "AU BD CA CO EG IN KR MY NZ PH PK PR SA US";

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

    /// <summary>A code with two letters.</summary>
    public static string Language { get; private set; } = "en";

    /// <summary>Reads the system's settings. Called once at the start of the program.</summary>
    public static unsafe void ReadSystemSettings()
    {
        using var locales = SDL_GetPreferredLocales();
        if (locales is not { Count: > 0 })
            return;
        Language = Marshal.PtrToStringUTF8((nint)locales[0].language) ?? Language;
        CultureInfo.CurrentCulture = GetCulture(Marshal.PtrToStringUTF8((nint)locales[0].country));
    }

    /// <param name="country">A code with two letters, or null if it isn't known.</param>
    public static CultureInfo GetCulture(string? country)
    {
        var culture = (CultureInfo)CultureInfo.InvariantCulture.Clone();
        if (country == null)
            return culture;
        var format = culture.DateTimeFormat;
        format.ShortDatePattern = dates.FirstOrDefault(row => row.Countries.Contains(country)).Pattern ?? DefaultDate;
        format.LongTimePattern = TwelveHourCountries.Contains(country) ? TwelveHourTime : DefaultTime;
        return culture;
    }
}
