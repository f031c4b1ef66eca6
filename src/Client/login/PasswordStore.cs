using System.ComponentModel;
using System.Diagnostics;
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

    const string Tool = "secret-tool";
    static readonly string[] entry = ["service", "tovrin", "key", "LastPassword"];

    /// <summary>The desktop may ask its user first, so it is talked to aside and one call after the other.</summary>
    Task talk;

    string? password;

    public PasswordStore()
    {
        talk = Task.Run(() => Interlocked.CompareExchange(ref password, Run(["lookup", .. entry]), null));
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
        talk = talk.ContinueWith(_ => value.Length == 0
            ? Run(["clear", .. entry])
            : Run(["store", "--label=Tovrin", .. entry], value), TaskScheduler.Default);
    }

    /// <returns>What the desktop gives out; nothing when it refuses or keeps no secrets.</returns>
    static string? Run(string[] arguments, string input = "")
    {
        try
        {
            using var process = Process.Start(new ProcessStartInfo(Tool, arguments)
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
