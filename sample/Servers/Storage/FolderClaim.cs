namespace Servers;

/// <summary>Keeps all but one server out of a folder, and tells the others where that one is.</summary>
sealed class FolderClaim : IDisposable
{
    readonly FileStream claim;
    readonly string sign;

    /// <exception cref="FolderTakenException">Another server has it.</exception>
    public FolderClaim(string folder)
    {
        Directory.CreateDirectory(folder);
        sign = Path.Combine(folder, "server.url");
        try
        {
            // The system takes it back when the program ends, however that happens.
            claim = new FileStream(Path.Combine(folder, "server.lock"), FileMode.OpenOrCreate, FileAccess.Write, FileShare.None);
        }
        catch (IOException e)
        {
            throw new FolderTakenException(folder, File.Exists(sign) ? File.ReadAllText(sign) : "", e);
        }
        File.Delete(sign);
    }

    /// <summary>Where the server can be found. On a full disk nobody else finds it, but whoever has started it plays on.</summary>
    public void Tell(string address)
    {
        try
        {
            File.WriteAllText(sign, address);
        }
        catch (IOException e)
        {
            Console.Error.WriteLine($"Other games won't find this world: {e.Message}");
        }
    }

    public void Dispose()
    {
        File.Delete(sign);
        claim.Dispose();
    }
}

/// <summary>Another server has the folder.</summary>
public sealed class FolderTakenException(string folder, string address, Exception inner)
    : IOException($"Another server has the folder {folder}.", inner)
{
    /// <summary>Where it can be found; empty while it starts.</summary>
    public string Address => address;
}
