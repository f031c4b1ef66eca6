namespace Packer;

/// <summary>Allows only one build to pack at a time. The next one waits and finds everything packed.</summary>
static class FolderLock
{
    const int MillisecondsBetweenTries = 50;

    public static IDisposable Take(string folder)
    {
        Directory.CreateDirectory(folder);
        while (true)
        {
            try
            {
                return new FileStream(Path.Combine(folder, "lock"), FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
            }
            catch (IOException)
            {
                Thread.Sleep(MillisecondsBetweenTries);
            }
        }
    }
}
