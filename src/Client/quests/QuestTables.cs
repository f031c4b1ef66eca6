using Engine;
using Engine.Scripting;
using Game;

namespace PallixResource;

/// <summary>Appearance and sounds of NPCs.</summary>
public sealed partial class Resnpc_animonsterfigListImp
{
    readonly Dictionary<string, Dictionary<string, string>> npcSoundConfig = [];

    /// <summary>If several rows have the same name, the first one with sounds is used.</summary>
    public override void FormatData()
    {
        using var cells = new LuaCells();
        foreach (var row in Rows)
        {
            if (row.Soundpath != "" && !npcSoundConfig.ContainsKey(row.Name))
                npcSoundConfig[row.Name] = ReadSounds(row, cells);
        }
    }

    public string? GetSound(string npcName, string soundName) =>
        npcSoundConfig.GetValueOrDefault(npcName)?.GetValueOrDefault(soundName);

    /// <param name="row">Its column Soundpath looks like {name="talk",path="npc/talk"}, ...</param>
    static Dictionary<string, string> ReadSounds(Resnpc_animonsterfig row, LuaCells cells)
    {
        var sounds = new Dictionary<string, string>();
        try
        {
            foreach (var sound in cells.Read<Dictionary<string, string>[]>(row.Soundpath))
                sounds[sound.GetValueOrDefault("name", "")] = sound.GetValueOrDefault("path", "");
        }
        catch (Exception e) when (e is LuaException or ArgumentException)
        {
            Log.Error($"The sounds of \"{row.Name}\" can't be read, so it is silent", e);
        }
        return sounds;
    }
}

/// <summary>The clues of quests.</summary>
public sealed partial class Respkc_clueListImp
{
    public Respkc_clue? GetConfigByPrefab(string prefab) => Rows.FirstOrDefault(row => row.Prefab == prefab);
}
