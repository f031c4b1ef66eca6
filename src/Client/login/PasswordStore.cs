using System.ComponentModel;
using System.Diagnostics;
using System.Text;
using Engine;

namespace Game;

/// <summary>
/// Keeps the player's password among the desktop's own secrets. Where the desktop keeps none, it is forgotten when the
/// game ends: it never stands in a plain file.
/// </summary>
[NotReplaceable]
public sealed class PasswordStore
{
    /// <summary>Where earlier versions left it.</summary>
    const string PlainPreference = "LastPassword";

    const string OnLinux = "secret-tool";
    const string OnMac = "security";
    static readonly string[] linuxEntry = ["service", "tovrin", "key", "LastPassword"];
    static readonly string[] macEntry = ["-s", "tovrin", "-a", "LastPassword"];

    /// <summary>The desktop may ask its user first, so it is talked to aside and one call after the other.</summary>
    Task talk;

    string? password;

    public PasswordStore()
    {
        talk = Task.Run(() => Interlocked.CompareExchange(ref password, LookUp(), null));
        if (!Preferences.Has(PlainPreference))
            return;
        Keep(Preferences.GetText(PlainPreference));
        Preferences.Remove(PlainPreference);
    }

    /// <summary>Empty when there is none, or while the desktop has not given it out yet.</summary>
    public string Read() => Volatile.Read(ref password) ?? "";

    public void Keep(string value)
    {
        if (Interlocked.Exchange(ref password, value) == value)
            return;
        talk = talk.ContinueWith(_ => Store(value), TaskScheduler.Default);
    }

    static string? LookUp()
    {
        if (OperatingSystem.IsWindows())
            return WindowsSecrets.Read();
        if (!OperatingSystem.IsMacOS())
            return Run(OnLinux, ["lookup", .. linuxEntry]);
        return Run(OnMac, ["find-generic-password", .. macEntry, "-w"]) is { } kept
            ? Encoding.UTF8.GetString(Convert.FromBase64String(kept))
            : null;
    }

    /// <param name="value">Empty removes the entry.</param>
    static void Store(string value)
    {
        if (OperatingSystem.IsWindows())
            WindowsSecrets.Write(value);
        else if (!OperatingSystem.IsMacOS())
            Run(OnLinux, value.Length == 0 ? ["clear", .. linuxEntry] : ["store", "--label=Tovrin", .. linuxEntry], value);
        else if (value.Length == 0)
            Run(OnMac, ["delete-generic-password", .. macEntry]);
        else
        {
            // Among the arguments of a program everybody could read it.
            string text = Convert.ToBase64String(Encoding.UTF8.GetBytes(value));
            Run(OnMac, ["-i"], $"add-generic-password -U {string.Join(' ', macEntry)} -w {text}\n");
        }
    }

    /// <returns>What the desktop gives out; nothing when it refuses or keeps no secrets.</returns>
    static string? Run(string tool, string[] arguments, string input = "")
    {
        try
        {
            using var process = Process.Start(new ProcessStartInfo(tool, arguments)
            {
                RedirectStandardInput = true,
                RedirectStandardOutput = true,
                RedirectStandardError = true,
            })!;
            process.StandardInput.Write(input);
            process.StandardInput.Close();
            string output = process.StandardOutput.ReadToEnd();
            string complaint = process.StandardError.ReadToEnd();
            process.WaitForExit();
            if (complaint.Length > 0)
                Log.Info($"The desktop's secrets: {complaint.TrimEnd()}");
            return process.ExitCode == 0 ? output : null;
        }
        catch (Exception e) when (e is Win32Exception or IOException)
        {
            Log.Info($"The desktop keeps no password: {e.Message}");
            return null;
        }
    }
}
