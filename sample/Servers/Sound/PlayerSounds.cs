using Tovrin;

namespace Servers;

/// <summary>The sounds that one client plays. All of them are attached to the player's own unit.</summary>
sealed class PlayerSounds(Player player)
{
    /// <summary>Smaller changes of the volume are inaudible.</summary>
    const float AudibleChange = 0.04f;

    readonly Dictionary<string, float> volumes = [];
    string ambience = "";

    int UnitId => (int)player.Id;

    /// <summary>Changes the background sound. Clients fade from one to the next.</summary>
    public void SetAmbience(string sound)
    {
        if (sound == ambience)
            return;
        if (ambience != "")
            player.Send(ServerMessageID.ServerKillSoundNtf, new Server_KillSound_Ntf { ObjId = UnitId, Name = ambience });
        ambience = sound;
        player.Send(
            ServerMessageID.ServerPlaySoundNtf, new Server_PlaySound_Ntf { ObjId = UnitId, Sound = sound, Name = sound });
    }

    /// <summary>
    /// Starts a sound when its source is near for the first time. It then continues at volume 0 when the source is far away.
    /// </summary>
    public void SetVolume(string sound, float volume)
    {
        float before = volumes.GetValueOrDefault(sound);
        if (volume == before || (volume > 0 && Math.Abs(volume - before) < AudibleChange))
            return;
        volumes[sound] = volume;
        player.Send(ServerMessageID.ServerSoundVolumeNtf, new Server_Sound_Volume_Ntf
        {
            ObjId = UnitId,
            Sound = sound,
            Name = sound,
            Volume = volume,
        });
    }
}
