namespace Engine.Assets;

/// <summary>
/// Assets are addressed by their path below the content folder, with its extension, in small letters and with "/":
/// "ui/uisetting/login_fui.bytes". The same key finds the packaged file and the downloaded one.
/// </summary>
public static class AssetKey
{
    /// <summary>The key in its one form, or null when it names nothing inside the content folder.</summary>
    public static string? Normalize(string key)
    {
        string plain = key.Replace('\\', '/').ToLowerInvariant();
        if (plain.Length == 0 || plain[0] == '/' || plain.Contains('\0') || plain.Contains(':'))
            return null;
        foreach (var part in plain.AsSpan().Split('/'))
        {
            if (plain.AsSpan()[part] is "" or "." or "..")
                return null;
        }
        return plain;
    }
}
