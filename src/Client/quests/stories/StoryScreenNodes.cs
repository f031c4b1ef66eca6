using System.Numerics;
using Engine.Audio;
using Engine.Graphics;
using PallixResource;

namespace Game;

/// <summary>The effects of the story window.</summary>
[ForScripts]
public enum StoryUIFuncTypeE
{
    Error,
    BlackBorderIn,
    BlackBorderOut,
    BlackScreenIn,
    BlackScreenOut,
    UIHide,
    UIShow,
    WhiteScreenIn,
    WhiteScreenOut,
}

/// <param name="tweenTime">In seconds.</param>
[ForScripts]
public readonly record struct StoryUIFuncData(StoryUIFuncTypeE transition, float tweenTime);

/// <summary>Shows black bars, fades the screen, or hides all windows. Parameters: the seconds, a <see cref="StoryUIFuncTypeE"/>.</summary>
public sealed class StoryNodeUI(ResStory row, StoryManager story) : StoryNodeBase(row, story)
{
    StoryUIFuncData data;

    public override void Destory() => GameEvents.Story_Msg_UI_Reset.Raise();

    protected override bool StartRequire() => Game.FairyManager.uiMgr?.IsWndShowing(UIWNDNAME.StoryWnd) == true;

    protected override void StartAction()
    {
        base.StartAction();
        Enum.TryParse(Params[1], out StoryUIFuncTypeE transition);
        float seconds = Decimal(Params[0]);
        data = new StoryUIFuncData(transition, seconds > 0 ? seconds : 1);
        GameEvents.Story_Msg_UI_Function.Raise(data);
    }

    /// <summary>Only black bars and black screens take time.</summary>
    protected override bool EndRequire() => data.transition > StoryUIFuncTypeE.BlackScreenOut || SecondsSinceStart >= data.tweenTime;
}

/// <summary>An effect that follows a unit. Parameters: the unit, the effect, the seconds, the offset as "x,y,z".</summary>
public sealed class StoryNodeEffect(ResStory row, StoryManager story) : StoryNodeBase(row, story)
{
    UnitBase? owner;
    EffectBase? effect;

    public override void Destory() => effect?.Destroy();

    protected override bool StartRequire() => (owner = GetUnitByPrefabName(Params[0])) is { Alive: true };

    protected override void StartAction()
    {
        base.StartAction();
        var offset = Params[3].Split(',') is [var x, var y, var z] ? new Vector3(Decimal(x), Decimal(y), Decimal(z)) : Vector3.Zero;
        effect = Game.EffectManager.CreateEffect<EffectWithOwner>(owner, Params[1]).SetOffset(offset).SetLifeTime(Decimal(Params[2]));
        effect.Start();
    }

    protected override bool EndRequire() => SecondsSinceStart >= Decimal(Params[2]);
}

/// <summary>
/// Plays or stops music, a sound effect, or a unit's sound. Parameters: BGM, SFX or the unit; the sound; the <see cref="Options"/>.
/// </summary>
public sealed class StoryNodeSound(ResStory row, StoryManager story) : StoryNodeBase(row, story)
{
    const string Music = "BGM";
    const string SoundEffect = "SFX";

    public override uint RoleID => IdOf(unit);

    bool IsFromUnit => Params[0] is not (Music or SoundEffect);

    /// <summary>
    /// Either the name of a sound parameter and its value, or a single number: 1 plays the sound, 0 stops it until the story ends, and
    /// any other number stops it for good.
    /// </summary>
    string[] Options => field ??= Params[2].Split(',');

    int Flag => Options.Length == 2 ? 1 : Integer(Params[2]);

    bool Plays => Flag == 1;

    public override void Destory() => PlayOrStop(Flag == 0);

    protected override bool StartRequire() => !IsFromUnit || FindUnit();

    protected override void StartAction()
    {
        base.StartAction();
        PlayOrStop(Plays);
        if (Options is [var name, var text] && Decimal(text) is not 0 and var value && unit is { Alive: true })
            SoundManager.Instance.SetSoundParameter(unit.Skin.SkinObj, Params[1], name, value);
    }

    protected override bool EndRequire() => unit is not { Alive: true } || !Plays
        || !SoundManager.Instance.BPlaying(unit.Skin.SkinObj, Params[1]);

    void PlayOrStop(bool plays)
    {
        var (sounds, name) = (SoundManager.Instance, Params[1]);
        switch (Params[0])
        {
            case Music when plays:
                sounds.PlayBGM(name);
                break;
            case Music:
                sounds.StopBGM(name, StopMode.AllowFadeout);
                break;
            case SoundEffect when plays:
                sounds.PlaySfx(name);
                break;
            case SoundEffect:
                sounds.StopSfx(name, StopMode.AllowFadeout);
                break;
            default:
                if (unit is not { Alive: true })
                    break;
                if (plays)
                    sounds.PlaySound(name, unit.Skin.SkinObj, volume: 1);
                else
                    sounds.StopSound(name, unit.Skin.SkinObj, StopMode.AllowFadeout);
                break;
        }
    }
}

/// <summary>Lights up the area around a unit. Parameters: the unit, the radius, the seconds; 0 for as long as the unit exists.</summary>
public sealed class StoryNodeLight(ResStory row, StoryManager story) : StoryNodeBase(row, story)
{
    UnitBase? prefabUnit;
    int lightId;

    static TerrainLightMapObj? Lights => WeatherManager.Instance.WeatherObj?.mTerrainLightMapObj;

    public override void Destory() => Lights?.DelDumyLightItem(lightId);

    protected override bool StartRequire() => (prefabUnit = GetUnitByPrefabName(Params[0])) is { Alive: true };

    protected override void StartAction()
    {
        base.StartAction();
        lightId = Lights?.AddDumyLightItem("", prefabUnit!.Skin!.Position, Math.Max(1, Decimal(Params[1])), Color.White) ?? 0;
    }

    protected override bool EndRequire() =>
        Decimal(Params[2]) is > 0 and var seconds ? SecondsSinceStart >= seconds : prefabUnit is not { Alive: true };

    protected override void EndAction()
    {
        base.EndAction();
        Destory();
    }
}
