using Engine.Graphics;
using Google.Protobuf.Collections;
using PallixResource;
using Tovrin;

namespace Game;

/// <summary>What the server says about builds, symbols and animations.</summary>
public partial class UnitSkinBase
{
    const int FullSanity = 200;

    // Bones may not be shown everywhere: these only stand.
    const string Bones = "skeleton";
    const string StandingBones = "idle5";

    /// <summary>The latest frame of the current play that was heard.</summary>
    int runFrameIndex;

    /// <summary>The game is the edition for its home country.</summary>
    public static bool IsDomesticVersion { get; set; } = PlatformManager.Instance.getAppVersionType() is 2 or 3;

    /// <summary>A word on its looks waits for its files.</summary>
    public bool HasCacheAnimStateUpdate => Parent?.FirstInitAnimUpdateCache != null;

    public virtual void SetBuild(string build) => WexaAnimRender?.SetBuild(GetBuild(build));

    public virtual void SetBank(string bank) =>
        WexaAnimRender?.SetBank(bank.Length > 0 ? bank : Parent?.Data?.RawBank ?? "");

    /// <summary>A player who loses his mind sees some things as others.</summary>
    public string GetBuild(string build)
    {
        if (Parent?.Data is not { } data || data.Bank.Equals(UnitData.NoBank, StringComparison.OrdinalIgnoreCase))
            return build;
        var tables = DBManager.Getinstance().GetResanimAsset_defaultList();
        if (tables.LocalAnimAsset.GetValueOrDefault(data.Prefab)?.RawData is not { ReplaceSan: not 0, Build.Length: > 0 } usual)
            return build;
        int sanity = GameApp.Instance.UnitManager.PlayerSelfSan;
        int most = GameApp.Instance.UnitManager.Self?.Data?.Prop[ValueType.PropSanityMax] ?? FullSanity;
        return sanity != PropData.Unset && most * usual.ReplaceSan * 0.01f > sanity ? usual.ReplaceBuild : build;
    }

    /// <param name="build">Empty: as it is.</param>
    /// <param name="percent">How much of it is played; 0: all.</param>
    /// <returns>Whether it plays, or will as soon as it is loaded.</returns>
    public virtual bool DoAction(string anim, bool loop, string build, string bank, int percent, float speed)
    {
        if (WexaAnimRender == null)
            return false;
        SetBank(bank);
        SetBuild(build);
        WexaAnimRender.mFrameSpeed = speed;
        WexaAnimRender.Percent = percent * 0.01f;
        ClearHeadUpPosition();
        bool onlyStands = IsDomesticVersion && WexaAnimRender.BankName == Bones;
        bool plays = WexaAnimRender.Play(onlyStands ? StandingBones : anim, FaceDirection, loop);

        // What stands for a unit without files doesn't know its animations.
        if (!plays && !FirstLoadLock && !HasFindModel)
            WexaAnimRender.TryAnyAnimation();
        return plays;
    }

    public bool Pause(bool pause)
    {
        if (WexaAnimRender != null)
            WexaAnimRender.Pause = pause;
        return pause;
    }

    /// <summary>Replaces all that the server said before about the unit's looks.</summary>
    public virtual void ON_Server_AnimState_Update(Server_AnimState_Update message)
    {
        if (WexaAnimRender == null)
            return;
        if (FirstLoadLock)
        {
            Parent!.FirstInitAnimUpdateCache = message.Clone();
            return;
        }
        var overridden = GDictionary<uint, bool>.New();
        WexaAnimRender.ClearHideLayers();
        WexaAnimRender.ClearHideSymbols();
        WexaAnimRender.ClearSymbolOverride();
        WexaAnimRender.ClearOverrrideBuild();
        WexaAnimRender.SetBuild(GetBuild(message.Build));
        SetBank(message.Bank);
        WexaAnimRender.mLayerSpace = 0.1f;
        foreach (string layer in message.Hides)
            WexaAnimRender.AddHideLayers(layer);
        foreach (string symbol in message.SymbolHides)
            WexaAnimRender.AddHideSymbols(symbol);
        foreach (var symbol in message.Overridesymbol)
            OverrideSymbol(symbol.S1, symbol.S2, symbol.S3, overridden);
        foreach (string build in message.OverrideBuilds)
            WexaAnimRender.AddOverrideBuild(build);
        foreach (var symbol in message.Itemskinbymbol)
            OverrideSymbol(symbol.S1, symbol.S2, symbol.S3, overridden);
        if (message.Build == UtilFunc.NakedPlayer)
            Dress(overridden, message.ObjId);
        GDictionary<uint, bool>.Delete(overridden);
        ChangeColors(message);
        WexaAnimRender.LoadAssetsSync();
        WexaAnimRender.TryAnyAnimation();
        WexaAnimRender.Invalidate();
    }

    /// <summary>A step of the animation: some are heard.</summary>
    public virtual void WhenRefreshFrame(int frame)
    {
        if (Parent?.Data is not { PrefabStateAudio.Length: > 0 } data
            || SoundsOf(data.PrefabStateAudio)?.FrameAudios is not { } sounds)
            return;
        foreach (var sound in sounds)
        {
            if (sound.KeyFrame <= runFrameIndex || sound.KeyFrame != frame)
                continue;
            runFrameIndex = sound.KeyFrame;
            SoundManager.Instance.PlaySound(sound.AudioPath!, PrefabRootObj, 1);
            return;
        }
    }

    /// <param name="state">The kind of thing and its state, as "door#open".</param>
    public void PlayStateSounds(string state, bool entering)
    {
        if (SoundsOf(state) is not { } sounds)
            return;
        foreach (string name in (entering ? sounds.OnEnterAudios : sounds.OnExitAudios) ?? [])
            SoundManager.Instance.PlaySound(name, PrefabRootObj, 1);
    }

    static Resprefab_state_audio? SoundsOf(string state) =>
        DBManager.Getinstance().GetResprefab_state_audioList().ConfigDic.GetValueOrDefault(state);

    void OverrideSymbol(string symbol, string build, string by, Dictionary<uint, bool> overridden)
    {
        WexaAnimRender!.AddSymbolOverride(symbol, build, by);
        if (symbol == HatSymbol)
            overridden[HatPart] = true;
    }

    void ChangeColors(Server_AnimState_Update message)
    {
        float duration = message.Changecolorduration / 1000f;
        if (ColorOf(message.Addcolor) is { } added)
        {
            OriAddColor = WexaAnimRender!.AddColor;
            TargetAddColor = added;
            StartColorChange(duration);
        }
        if (ColorOf(message.Multcolor) is { } multiplied)
        {
            OriMutiColor = WexaAnimRender!.ModelColor;
            TargetMutiColor = multiplied;
            StartColorChange(duration);
        }
    }

    static Color? ColorOf(RepeatedField<int> parts) =>
        parts.Count > 3 ? new Color(parts[0] / 100f, parts[1] / 100f, parts[2] / 100f, parts[3] / 100f) : null;
}
