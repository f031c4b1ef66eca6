/*
 * Stores one text per entry name as a generic credential, using the native functions of advapi32.
 * Write encodes the text as UTF-8 and hands Windows a structure of raw pointers; Read decodes the
 * same bytes from a structure that Windows allocated. Both must keep the same encoding and
 * credential type, or saved entries can't be read back.
 */
using System.Runtime.InteropServices;
using System.Text;
using Engine;

namespace Game;

/// <summary>Saves the player's password in the Windows Credential Manager.</summary>
static partial class WindowsSecrets
{
    const uint Generic = 1;
    /// <summary>
    /// The entry outlasts the logon session, but doesn't roam to the user's other computers.
    /// </summary>
    const uint PersistLocalMachine = 2;

    /// <returns>Null if no password is saved.</returns>
    public static unsafe string? Read(string name)
    {
        // Any failure gives null, not only a missing entry.
        if (!CredRead(name, Generic, 0, out var found))
            return null;
        // Length counts bytes, not characters: "pä" is stored as 3 bytes. There is no terminator
        // to search for.
        string text = Encoding.UTF8.GetString(found->Secret, (int)found->Length);
        // Windows allocated this block, so it must be released here, after the text was copied
        // out.
        CredFree(found);
        return text;
    }

    /// <param name="name">The entry's name.</param>
    /// <param name="text">The password. An empty text removes the entry.</param>
    public static unsafe void Write(string name, string text)
    {
        if (text.Length == 0)
        {
            CredDelete(name, Generic, 0);
            return;
        }
        byte[] bytes = Encoding.UTF8.GetBytes(text);
        // The structure holds bare pointers, so both buffers must stay pinned until CredWrite
        // returns.
        fixed (char* target = name)
        fixed (byte* secret = bytes)
        {
            var credential = new Credential
            {
                Type = Generic, Target = target, Length = (uint)bytes.Length, Secret = secret, Persist = PersistLocalMachine,
            };
            if (!CredWrite(credential, 0))
                Log.Info($"Windows can't save the password: error {Marshal.GetLastPInvokeError()}");
        }
    }

    [LibraryImport("advapi32", EntryPoint = "CredReadW", StringMarshalling = StringMarshalling.Utf16)]
    [return: MarshalAs(UnmanagedType.Bool)]
    private static unsafe partial bool CredRead(string target, uint type, uint flags, out Credential* credential);

    /// <summary>
    /// Without SetLastError, the error number in the log message would be meaningless.
    /// </summary>
    [LibraryImport("advapi32", EntryPoint = "CredWriteW", SetLastError = true)]
    [return: MarshalAs(UnmanagedType.Bool)]
    private static partial bool CredWrite(in Credential credential, uint flags);

    [LibraryImport("advapi32", EntryPoint = "CredDeleteW", StringMarshalling = StringMarshalling.Utf16)]
    [return: MarshalAs(UnmanagedType.Bool)]
    private static partial bool CredDelete(string target, uint type, uint flags);

    [LibraryImport("advapi32")]
    private static unsafe partial void CredFree(void* credential);

    /// <summary>The CREDENTIALW structure of Windows.</summary>
    [StructLayout(LayoutKind.Sequential)]
    unsafe struct Credential
    {
        /// <summary>
        /// Windows reads these fields by position, so their order and sizes must not change.
        /// </summary>
        public uint Flags;
        public uint Type;
        public char* Target;
        public char* Comment;
        public uint WrittenLow;
        public uint WrittenHigh;
        public uint Length;
        public byte* Secret;
        public uint Persist;
        public uint AttributeCount;
        public void* Attributes;
        public char* Alias;
        public char* User;
    }
}
