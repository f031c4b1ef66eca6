namespace Game;

/// <summary>What the sound device does with banks, each known by its path.</summary>
public interface ISoundBanks
{
    /// <param name="buffer">Overwritten after the call, so whatever is kept must be copied.</param>
    /// <returns>False, with a line in the log, when it is no sound bank.</returns>
    bool Load(string path, byte[] buffer, int count);

    void Unload(string path);
}
