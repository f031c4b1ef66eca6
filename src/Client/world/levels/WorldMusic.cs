using Engine.Audio;
using Tovrin;

namespace Game;

// Every world begins with its own music, or with none.
public sealed partial class GTovrinProtocolImpl
{
    static readonly Dictionary<WorldType, string> worldMusic = new()
    {
        [WorldType.WorldCommon] = "new_QZ/BGM/BGM_world",
        [WorldType.WorldHome] = SoundEvent.BGMHome,
        [WorldType.WorldCamp] = "/new_QZ/BGM/new_bgm_rougelike_home",
        [WorldType.WorldHouse] = "/new_QZ/BGM/Ragtime_vinyl_mastered",
    };

    /// <summary>By dungeon: where the guide leads.</summary>
    static readonly Dictionary<int, string> guideMusic = new()
    {
        [2006] = "/new_QZ/BGM/new_bgm_testhouse2",
        [2007] = "forest/forestAMB",
    };

    public static void PlayWorldBGM()
    {
        var sounds = SoundManager.Instance;
        var data = GameApp.Instance.GameData;
        var world = data.CurLevelData.CurPlayModel;
        bool isCellar = world == WorldType.WorldRoguelikeServer;
        data.WorkDangerShield = data.AMBShield = isCellar;

        // Down there each room brings its own music: what was heard on the way lasts until then.
        if (!isCellar)
            sounds.StopAllBGM(StopMode.AllowFadeout);
        sounds.StopAllSfx(StopMode.AllowFadeout);
        string? music = world switch
        {
            WorldType.WorldTest => guideMusic.GetValueOrDefault(data.CurLevelData.CurDungeonID),
            _ => worldMusic.GetValueOrDefault(world),
        };
        if (music != null)
            sounds.PlayBGM(music);
    }
}
