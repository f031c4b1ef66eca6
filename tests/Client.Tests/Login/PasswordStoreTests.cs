/*
 * Checks that PasswordStore keeps the password through the secret-tool command, which a small
 * script replaces here. The store works in the background, so the test waits for the script's file
 * or for the callback instead of reading at once.
 */
using System.Runtime.Versioning;
using Engine;

namespace Game.Tests;

[SupportedOSPlatform("linux")]
public sealed class PasswordStoreTests
{
    /// <summary>Replaces the desktop's keyring tool. It stores one password in a file beside itself.</summary>
    const string KeyringTool = """
        #!/bin/sh
        case "$1" in
            store) cat > "$0.saved" ;;
            lookup) cat "$0.saved" ;;
            clear) rm "$0.saved" ;;
        esac
        """;

    [Fact]
    public void Password_IsStoredInTheDesktopsKeyring() => FreshClient.Run(static () =>
    {
        string tool = Path.Combine(Folders.Persistent, "secret-tool");
        string savedFile = tool + ".saved";
        File.WriteAllText(tool, KeyringTool);
        // The script can't be started without the right to execute it.
        File.SetUnixFileMode(tool, UnixFileMode.UserRead | UnixFileMode.UserExecute);
        string path = Environment.GetEnvironmentVariable("PATH")!;
        // The folder comes first, so the script is found before an installed tool. The old path
        // has to follow, because the script itself needs cat and rm.
        Environment.SetEnvironmentVariable("PATH", Folders.Persistent + ":" + path);
        try
        {
            var store = new PasswordStore(static () => { });
            Assert.Equal("", store.Read());
            store.Save("first");
            store.Save("sécret 'x'");
            // Of two saves in quick succession, the later one must remain.
            Headless.Until(() => File.Exists(savedFile) && File.ReadAllText(savedFile) == "sécret 'x'");

            bool isFound = false;
            var reopened = new PasswordStore(() => isFound = true);
            Headless.Until(() => isFound);
            Assert.Equal("sécret 'x'", reopened.Read());
            reopened.Save("");
            Headless.Until(() => !File.Exists(savedFile));
        }
        finally
        {
            Environment.SetEnvironmentVariable("PATH", path);
        }
    });
}
