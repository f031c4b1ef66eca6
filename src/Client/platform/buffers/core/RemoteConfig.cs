namespace Game;

/// <summary>
/// Settings that the platform can change without an update. If a setting doesn't exist, the default value is returned.
/// </summary>
[NotReplaceable]
public static class RemoteConfig
{
    public static int GetInt(string key, int defaultValue) => OZRIAPI.GetConfig(key, project: "", defaultValue);

    public static long GetLong(string key, long defaultValue) => OZRIAPI.GetConfig(key, project: "", defaultValue);

    public static bool GetBool(string key, bool defaultValue) => OZRIAPI.GetConfig(key, project: "", defaultValue);

    public static double GetDouble(string key, double defaultValue) => OZRIAPI.GetConfig(key, project: "", defaultValue);

    public static string GetString(string key, string defaultValue) => OZRIAPI.GetConfig(key, project: "", defaultValue);
}
