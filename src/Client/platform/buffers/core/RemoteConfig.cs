namespace Game;

/// <summary>Settings that the platform can change without an update. What it doesn't have is as the caller says.</summary>
[NotReplaceable]
public static class RemoteConfig
{
    public static int GetInt(string key, int otherwise) => OZRIAPI.GetConfig(key, "", otherwise);

    public static long GetLong(string key, long otherwise) => OZRIAPI.GetConfig(key, "", otherwise);

    public static bool GetBool(string key, bool otherwise) => OZRIAPI.GetConfig(key, "", otherwise);

    public static double GetDouble(string key, double otherwise) => OZRIAPI.GetConfig(key, "", otherwise);

    public static string GetString(string key, string otherwise) => OZRIAPI.GetConfig(key, "", otherwise);
}
