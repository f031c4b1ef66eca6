namespace Servers;

/// <summary>Keeps all but one server out of a folder, and tells the others where that one is.</summary>
sealed class FolderLock : IDisposable
{
    /// <summary>Milliseconds in which a server says where it is, once it has begun.</summary>
    const int Patience = 5000;

    /// <summary>Milliseconds until it is tried again.</summary>
    const int Pause = 1000;

    readonly FileStream lockFile;
    readonly string addressFile;
    readonly Lock gate = new();
    Timer? retry;
    bool isDisposed;

    /// <exception cref="FolderTakenException">Another server has it.</exception>
    /// <exception cref="IOException">The disk refuses, or another server has it and can't be found.</exception>
    public FolderLock(string folder)
    {
        Directory.CreateDirectory(folder);
        addressFile = Path.Combine(folder, "server.url");
        lockFile = Acquire(folder);
        File.Delete(addressFile);
    }

    /// <summary>Where the server can be found. While the disk is full nobody else finds it, but whoever has started it plays on.</summary>
    public void Publish(string address)
    {
        lock (gate)
        {
            if (isDisposed)
                return;
            retry?.Dispose();
            try
            {
                File.WriteAllText(addressFile, address);
            }
            catch (IOException e)
            {
                Console.Error.WriteLine($"Other games don't find this world yet: {e.Message}");
                retry = new Timer(_ => Publish(address), null, Pause, Timeout.Infinite);
            }
        }
    }

    public void Dispose()
    {
        lock (gate)
        {
            isDisposed = true;
            retry?.Dispose();
        }
        File.Delete(addressFile);
        lockFile.Dispose();
    }

    /// <summary>Whoever is started together with another one waits until that one can be found.</summary>
    FileStream Acquire(string folder)
    {
        for (long began = Environment.TickCount64; ; Thread.Sleep(50))
        {
            try
            {
                // The system takes it back when the program ends, however that happens.
                return new FileStream(Path.Combine(folder, "server.lock"), FileMode.OpenOrCreate, FileAccess.Write, FileShare.None);
            }
            catch (IOException e)
            {
                if (ReadAddress() is { Length: > 0 } address)
                    throw new FolderTakenException(folder, address, File.GetLastWriteTimeUtc(addressFile), e);
                if (Environment.TickCount64 - began > Patience)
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
            return ""; // It isn't there, or is just being written.
        }
    }
}

/// <summary>Another server has the folder.</summary>
public sealed class FolderTakenException(string folder, string address, DateTime since, Exception inner)
    : IOException($"Another server has the folder {folder}.", inner)
{
    /// <summary>Where it can be found.</summary>
    public string Address => address;

    /// <summary>When it started. The next server may get the same address.</summary>
    public DateTime Since => since;
}
