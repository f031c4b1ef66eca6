using Engine.Scripting;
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

    /// <param name="cell">What stands between the braces of a script's table: {name="talk",path="npc/talk"}, ...</param>
    static Dictionary<string, string> ReadSounds(string cell)
    {
        var sounds = new Dictionary<string, string>();
        var table = LuaInstance.luaEnv.Run($"return {{{cell}}}", "chunk")[0] as LuaTable ??
            throw new FormatException($"These are no sounds: {cell}");
        for (int i = 1; table.Get<LuaTable>(i) is { } sound; i++)
            sounds[sound.Get<string>("name")!] = sound.Get<string>("path")!;
        return sounds;
    }
}
