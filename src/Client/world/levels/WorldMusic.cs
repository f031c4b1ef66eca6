using Engine.Audio;
using Tovrin;

namespace Game;

// The music at the start of each world.
public sealed partial class GTovrinProtocolImpl
{
    static readonly Dictionary<WorldType, string> worldMusic = new()
    {
        [WorldType.WorldCommon] = SoundEvent.BGMWorld,
        [WorldType.WorldHome] = SoundEvent.BGMHome,
        [WorldType.WorldCamp] = SoundEvent.BGMCamp,
        [WorldType.WorldHouse] = SoundEvent.BGMGuideOne,
    };

    /// <summary>The music of the dungeons in the tutorial, by the id of the dungeon.</summary>
    static readonly Dictionary<int, string> guideMusic = new()
    {
        [2006] = SoundEvent.BGMGuideTwo,
        [2007] = SoundEvent.BGMGuideThree,
    };

    public static void PlayWorldBGM()
    {
        var sounds = SoundManager.Instance;
        var data = GameApp.Instance.GameData;
        var world = data.CurLevelData.CurPlayModel;
        bool isRoguelike = world == WorldType.WorldRoguelikeServer;
        data.WorkDangerShield = data.AMBShield = isRoguelike;

        // Each room of a dungeon starts its own music, which may be playing already.
        if (!isRoguelike)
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
