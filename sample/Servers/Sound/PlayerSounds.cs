using Tovrin;

namespace Servers;

/// <summary>What one player was told to hear; it all comes from where the player's own figure is.</summary>
sealed class PlayerSounds(Player player)
{
    /// <summary>What becomes louder or fainter by less sounds the same.</summary>
    const float Step = 0.04f;

    readonly Dictionary<string, float> near = [];
    string ambience = "";

    int Figure => (int)player.Id;

    /// <summary>What is in the air everywhere; one fades into the next.</summary>
    public void SetAmbience(string sound)
    {
        if (sound == ambience)
            return;
        if (ambience != "")
            player.Send(ServerMessageID.ServerKillSoundNtf, new Server_KillSound_Ntf { ObjId = Figure, Name = ambience });
        ambience = sound;
        player.Send(
            ServerMessageID.ServerPlaySoundNtf, new Server_PlaySound_Ntf { ObjId = Figure, Sound = sound, Name = sound });
    }

    /// <summary>What comes from somewhere begins when that is first near, and goes on unheard when it is far.</summary>
    public void SetVolume(string sound, float volume)
    {
        float before = near.GetValueOrDefault(sound);
        if (volume == before || (volume > 0 && Math.Abs(volume - before) < Step))
            return;
        near[sound] = volume;
        player.Send(ServerMessageID.ServerSoundVolumeNtf, new Server_Sound_Volume_Ntf
        {
            ObjId = Figure,
            Sound = sound,
            Name = sound,
            Volume = volume,
        });
    }
}
