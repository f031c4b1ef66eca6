using Tovrin;

namespace Game;

/// <summary>
/// Plays the sounds of units as the server requests. If a message contains ids instead of names, the names are added to it, because
/// scripts receive the same message afterwards.
/// </summary>
public sealed partial class GTovrinProtocolImpl
{
    /// <summary>The parameter that starts the music for work and danger when it becomes 1.</summary>
    const string Intensity = "intensity";

    /// <summary>A sound that no bank contains. The sound of another machine replaces it.</summary>
    const string ResearchMachine = "mirskavell/common/researchmachine_lvl1_idle_LP";

    static readonly string[] musicVariants = ["", "_winter", "_spring", "_summer", "_ruins", "_cave"];

    readonly List<string> workMusicList = [.. musicVariants.Select(static name => "event:/music/music_work" + name)];

    readonly List<string> dangerMusicList =
    [
        .. musicVariants.Select(static name => "event:/music/music_epicfight" + name),
        .. musicVariants.Select(static name => "event:/music/music_danger" + name),
    ];

    /// <summary>Converts the name of a sound in messages to the full path of the sound.</summary>
    public static string GetEventPathNameFromVRK(string vrkSoundName) =>
        SoundManager.Instance.getEventPathName(vrkSoundName.Replace("mirskavell/", "/"));

    public bool IsWorkDangerEpicMusic(string? soundName) =>
        soundName != null && (workMusicList.Contains(soundName) || dangerMusicList.Contains(soundName));

    public static bool IsAMBMusic(string soundName) => soundName.EndsWith("AMB", StringComparison.Ordinal);

    public static void PlayWorkDangerEpicMusic(UnitBase unit, string loopName, string path, float volume) =>
        unit.Sound?.PlayLoopSound(loopName, path, volume);

    protected override void ON_Server_PlaySound_Ntf(Server_PlaySound_Ntf message)
    {
        var tables = DBManager.Getinstance();
        if (message.Sound.Length == 0 && message.Soundid != 0)
            message.Sound = tables.GetRessoundstringList().GetSound((int)message.Soundid) ?? "";
        if (message.Name.Length == 0 && message.Nameid != 0)
            message.Name = tables.GetRessoundkeystringList().GetSound((int)message.Nameid) ?? "";
        if (message.Sound == ResearchMachine)
            message.Sound = "mirskavell/common/tent_craft";
        if (EmitterOf(message.ObjId) is not { } emitter)
            return;
        string path = GetEventPathNameFromVRK(message.Sound);
        var gameData = GameApp.Instance.GameData;
        if (message.Name.Length == 0)
            emitter.PlaySound(path, message.Volume);
        else if (!(gameData.WorkDangerShield && IsWorkDangerEpicMusic(path)) && !(gameData.AMBShield && IsAMBMusic(path)))
            emitter.PlayLoopSound(message.Name, path, message.Volume);
    }

    protected override void ON_Server_KillSound_Ntf(Server_KillSound_Ntf message)
    {
        if (message.Killall)
            EmitterOf(message.ObjId)?.KillAll();
        else
            EmitterOf(message.ObjId)?.KillLoopSound(message.Name);
    }

    protected override void ON_Server_Sound_SetParameter_Ntf(Server_Sound_SetParameter_Ntf message)
    {
        foreach (var change in message.SetParameter)
        {
            if (EmitterOf(change.ObjId) is not { } emitter)
                continue;
            string path = GetEventPathNameFromVRK(change.Sound);
            if (change.Intensity == Intensity && change.Num == 1 && IsWorkDangerEpicMusic(path))
            {
                if (GameApp.Instance.GameData.WorkDangerShield)
                    continue;
                PlayWorkDangerEpicMusic(emitter.Parent!, workMusicList.Contains(path) ? "buzy" : "danger", path, volume: 1);
            }
            emitter.SetParameter(path, change.Intensity, change.Num);
        }
    }

    protected override void ON_Server_Sound_Volume_Ntf(Server_Sound_Volume_Ntf message)
    {
        if (EmitterOf(message.ObjId) is not { } emitter)
            return;
        string path = GetEventPathNameFromVRK(message.Sound);
        if (GameApp.Instance.GameData.AMBShield && IsAMBMusic(path))
            emitter.Silence(path);
        else
            emitter.SetVolume(path, message.Name, message.Volume);
    }

    /// <returns>Null if the unit is unknown or gone.</returns>
    static UnitSoundEmitter? EmitterOf(int objId) =>
        GameApp.Instance.UnitManager.GetUnitByObjId((uint)objId) is { Alive: true } unit ? unit.Sound : null;
}
