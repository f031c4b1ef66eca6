using System.ComponentModel;
using System.Diagnostics;
using System.Text;
using Engine;

namespace Game;

/// <summary>
/// Saves the player's password in the keychain of the operating system. Without a keychain, the password is only kept in memory.
/// It is never saved in a plain file.
/// </summary>
[NotReplaceable]
public sealed class PasswordStore
{
    /// <summary>The preference in which earlier versions saved the password.</summary>
    const string PlainPreference = "LastPassword";

    const string LinuxTool = "secret-tool";
    const string MacTool = "security";

    /// <summary>Each player has a folder with settings, and a password.</summary>
    readonly string service = Path.GetRelativePath(Path.Combine(Folders.Persistent, ".."), Folders.Settings).ToLowerInvariant();

    /// <summary>
    /// The latest access to the keychain. The system may ask the user first, so each access runs in the background, after the previous
    /// one.
    /// </summary>
    Task lastAccess;

    string? password;

    /// <param name="found">Called on the main thread when the keychain has returned a password.</param>
    public PasswordStore(Action found)
    {
        lastAccess = Task.Run(() =>
        {
            string? saved = ReadFromKeychain();
            if (Interlocked.CompareExchange(ref password, saved, null) == null && saved != null)
                MainThread.Post(found);
        });
        if (!Preferences.Has(PlainPreference))
            return;
        Save(Preferences.GetText(PlainPreference));
        Preferences.Remove(PlainPreference);
    }

    string[] LinuxEntry => ["service", service, "key", "LastPassword"];

    string[] MacEntry => ["-s", service, "-a", "LastPassword"];

    string WindowsEntry => service + "/LastPassword";

    /// <summary>Empty if there is no password, or if the keychain hasn't returned it yet.</summary>
    public string Read() => Volatile.Read(ref password) ?? "";

    public void Save(string value)
    {
        if (Interlocked.Exchange(ref password, value) == value)
            return;
        lastAccess = lastAccess.ContinueWith(_ => WriteToKeychain(value), TaskScheduler.Default);
    }

    string? ReadFromKeychain()
    {
        if (OperatingSystem.IsWindows())
            return WindowsSecrets.Read(WindowsEntry);
        if (!OperatingSystem.IsMacOS())
            return Run(LinuxTool, ["lookup", .. LinuxEntry]);
        return Run(MacTool, ["find-generic-password", .. MacEntry, "-w"]) is { } encoded
            ? Encoding.UTF8.GetString(Convert.FromBase64String(encoded))
            : null;
    }

    /// <param name="value">The password. An empty text removes the entry.</param>
    void WriteToKeychain(string value)
    {
        if (OperatingSystem.IsWindows())
            WindowsSecrets.Write(WindowsEntry, value);
        else if (!OperatingSystem.IsMacOS())
            Run(LinuxTool, value.Length == 0 ? ["clear", .. LinuxEntry] : ["store", "--label=Tovrin", .. LinuxEntry], value);
        else if (value.Length == 0)
            Run(MacTool, ["delete-generic-password", .. MacEntry]);
        else
        {
            // Passed as input, because other users could read the program's arguments.
            string text = Convert.ToBase64String(Encoding.UTF8.GetBytes(value));
            Run(MacTool, ["-i"], $"add-generic-password -U {string.Join(' ', MacEntry)} -w {text}\n");
        }
    }

    /// <returns>The tool's output; null if it fails or doesn't exist.</returns>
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
            string errors = process.StandardError.ReadToEnd();
            process.WaitForExit();
            if (errors.Length > 0)
                Log.Info($"The keychain reports: {errors.TrimEnd()}");
            return process.ExitCode == 0 ? output : null;
        }
        catch (Exception e) when (e is Win32Exception or IOException)
        {
            Log.Info($"The password can't be saved or read: {e.Message}");
            return null;
        }
    }
}
