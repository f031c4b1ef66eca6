/*
 * Forwards to the static Banks; Load passes on only the first count bytes, so the buffer may be
 * longer.
 */
using Engine.Audio;

namespace Game;

/// <summary>Loads banks into the engine.</summary>
sealed class SoundBanks : ISoundBanks
{
    public static readonly SoundBanks Instance = new();

    public bool Load(string path, byte[] buffer, int count) => Banks.Load(path, buffer.AsSpan(0, count));

    public void Unload(string path) => Banks.Unload(path);
}
