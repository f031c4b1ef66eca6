using System.Runtime.Versioning;
using Engine;

namespace Game.Tests;

[SupportedOSPlatform("linux")]
public sealed class PasswordStoreTests
{
    /// <summary>Replaces the desktop's keyring tool. It stores one password in a file beside itself.</summary>
    const string Desktop = """
        #!/bin/sh
        case "$1" in
            store) cat > "$0.kept" ;;
            lookup) cat "$0.kept" ;;
            clear) rm "$0.kept" ;;
        esac
        """;

    [Fact]
    public void Password_IsStoredInTheDesktopsKeyring() => FreshClient.Run(static () =>
    {
        string tool = Path.Combine(Folders.Persistent, "secret-tool");
        string kept = tool + ".kept";
        File.WriteAllText(tool, Desktop);
        File.SetUnixFileMode(tool, UnixFileMode.UserRead | UnixFileMode.UserExecute);
        string path = Environment.GetEnvironmentVariable("PATH")!;
        Environment.SetEnvironmentVariable("PATH", Folders.Persistent + ":" + path);
        try
        {
            var store = new PasswordStore();
            Assert.Equal("", store.Read());
            store.Save("first");
            store.Save("sécret 'x'");
            Headless.Until(() => File.Exists(kept) && File.ReadAllText(kept) == "sécret 'x'");

            var reopened = new PasswordStore();
            Headless.Until(() => reopened.Read() == "sécret 'x'");
            reopened.Save("");
            Headless.Until(() => !File.Exists(kept));
        }
        finally
        {
            Environment.SetEnvironmentVariable("PATH", path);
        }
    });
}
