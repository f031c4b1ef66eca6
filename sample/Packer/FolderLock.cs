namespace Packer;

/// <summary>Two builds may want to pack at the same time: the second one waits, and finds the work done.</summary>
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
