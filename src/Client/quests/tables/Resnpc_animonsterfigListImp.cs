using Game;

namespace PallixResource;

/// <summary>What the people of the world are like and sound like.</summary>
public sealed partial class Resnpc_animonsterfigListImp
{
    readonly Dictionary<string, Dictionary<string, string>> npcSoundConfig = [];

    /// <summary>Of several rows with a name the first one with sounds counts.</summary>
    public override void FormatData()
    {
        foreach (var row in Rows)
        {
            if (row.Soundpath != "" && !npcSoundConfig.ContainsKey(row.Name))
                npcSoundConfig[row.Name] = ReadSounds(row.Soundpath);
        }
    }

    public string? GetSound(string npcName, string soundName) =>
        npcSoundConfig.GetValueOrDefault(npcName)?.GetValueOrDefault(soundName);

    /// <param name="cell">{name="talk",path="npc/talk"}, ...</param>
    static Dictionary<string, string> ReadSounds(string cell)
    {
        var table = LuaLiteral.Parse(cell);
        var sounds = new Dictionary<string, string>();
        foreach (var sound in Enumerable.Range(1, table.Count).Select(table.Table).OfType<LuaLiteral>())
            sounds[sound.Text("name") ?? ""] = sound.Text("path") ?? "";
        return sounds;
    }
}
