namespace Servers;

/// <summary>Lets only one program run the servers of a folder, and publishes its address to the others.</summary>
sealed class FolderLock : IDisposable
{
    /// <summary>How many milliseconds to wait for the address of servers that are just starting.</summary>
    const int Timeout = 5000;

    readonly FileStream lockFile;
    readonly string addressFile;

    /// <exception cref="FolderTakenException">Another program has the folder.</exception>
    /// <exception cref="IOException">The folder can't be used, or another program has it and publishes no address.</exception>
    public FolderLock(string folder)
    {
        Directory.CreateDirectory(folder);
        addressFile = Path.Combine(folder, "server.url");
        lockFile = Acquire(folder);
        File.Delete(addressFile);
    }

    public void Publish(string address)
    {
        try
        {
            File.WriteAllText(addressFile, address);
        }
        catch (IOException e)
        {
            Console.Error.WriteLine($"Other games can't join this world: {e.Message}");
        }
    }

    public void Dispose()
    {
        File.Delete(addressFile);
        lockFile.Dispose();
    }

    /// <summary>When two games start at the same time, the second one waits for the address of the first.</summary>
    FileStream Acquire(string folder)
    {
        for (long start = Environment.TickCount64; ; Thread.Sleep(50))
        {
            try
            {
                // The system releases the lock when the program ends, even if it crashes.
                return new FileStream(Path.Combine(folder, "server.lock"), FileMode.OpenOrCreate, FileAccess.Write, FileShare.None);
            }
            catch (IOException e)
            {
                if (ReadAddress() is { Length: > 0 } address)
                    throw new FolderTakenException(folder, address, File.GetLastWriteTimeUtc(addressFile), e);
                if (Environment.TickCount64 - start > Timeout)
                    throw;
            }
        }
    }

    string ReadAddress()
    {
        try
        {
            return File.ReadAllText(addressFile);
        }
        catch (IOException)
        {
            return ""; // It doesn't exist yet, or is being written.
        }
    }
}

/// <summary>Another program runs the servers of the folder.</summary>
public sealed class FolderTakenException(string folder, string address, DateTime since, Exception inner)
    : IOException($"Another program runs the servers of {folder}.", inner)
{
    /// <summary>The address of the other program's login service.</summary>
    public string Address => address;

    /// <summary>When the other program started. This tells it apart from a later one with the same address.</summary>
    public DateTime Since => since;
}
