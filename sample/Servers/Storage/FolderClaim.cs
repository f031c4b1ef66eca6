namespace Servers;

/// <summary>Keeps all but one server out of a folder, and tells the others where that one is.</summary>
sealed class FolderClaim : IDisposable
{
    /// <summary>Milliseconds in which a server says where it is, once it has begun.</summary>
    const int Patience = 5000;

    /// <summary>Milliseconds until it is tried again.</summary>
    const int Pause = 1000;

    readonly FileStream claim;
    readonly string sign;
    readonly Lock telling = new();
    Timer? again;
    bool isOver;

    /// <exception cref="FolderTakenException">Another server has it.</exception>
    /// <exception cref="IOException">The disk refuses, or another server has it and can't be found.</exception>
    public FolderClaim(string folder)
    {
        Directory.CreateDirectory(folder);
        sign = Path.Combine(folder, "server.url");
        claim = Take(folder);
        File.Delete(sign);
    }

    /// <summary>Where the server can be found. While the disk is full nobody else finds it, but whoever has started it plays on.</summary>
    public void Tell(string address)
    {
        lock (telling)
        {
            if (isOver)
                return;
            again?.Dispose();
            try
            {
                File.WriteAllText(sign, address);
            }
            catch (IOException e)
            {
                Console.Error.WriteLine($"Other games don't find this world yet: {e.Message}");
                again = new Timer(_ => Tell(address), null, Pause, Timeout.Infinite);
            }
        }
    }

    public void Dispose()
    {
        lock (telling)
        {
            isOver = true;
            again?.Dispose();
        }
        File.Delete(sign);
        claim.Dispose();
    }

    /// <summary>Whoever is started together with another one waits until that one can be found.</summary>
    FileStream Take(string folder)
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
                if (ReadSign() is { Length: > 0 } address)
                    throw new FolderTakenException(folder, address, e);
                if (Environment.TickCount64 - began > Patience)
                    throw;
            }
        }
    }

    string ReadSign()
    {
        try
        {
            return File.ReadAllText(sign);
        }
        catch (IOException)
        {
            return ""; // It isn't there, or is just being written.
        }
    }
}

/// <summary>Another server has the folder.</summary>
public sealed class FolderTakenException(string folder, string address, Exception inner)
    : IOException($"Another server has the folder {folder}.", inner)
{
    /// <summary>Where it can be found.</summary>
    public string Address => address;
}
