using Engine.Graphics;
using Google.Protobuf.Collections;
using PallixResource;
using Tovrin;

namespace Game;

/// <summary>Applies the server's messages about builds, symbols and animations.</summary>
public partial class UnitSkinBase
{
    const int FullSanity = 200;

    // Some countries don't allow skeletons, so these may only stand.
    const string Bones = "skeleton";
    const string StandingBones = "idle5";

    /// <summary>The latest frame of the current animation whose sound was played.</summary>
    int runFrameIndex;

    /// <summary>Whether this is the game's edition for its home country.</summary>
    public static bool IsDomesticVersion { get; set; } = PlatformManager.Instance.IsChineseEdition;

    /// <summary>The latest change of appearance, if it waits for the first files.</summary>
    Server_AnimState_Update? waitingAppearance;

    /// <summary>Whether a change of appearance still waits for the files.</summary>
    public bool HasCacheAnimStateUpdate => waitingAppearance != null;

    public virtual void SetBuild(string build) => WexaAnimRender?.SetBuild(GetBuild(build));

    public virtual void SetBank(string bank) =>
        WexaAnimRender?.SetBank(bank.Length > 0 ? bank : Parent?.Data?.RawBank ?? "");

    /// <summary>Players with low sanity see another build of some units.</summary>
    public string GetBuild(string build)
    {
        if (Parent?.Data is not { } data || data.Bank.Equals(UnitData.NoBank, StringComparison.OrdinalIgnoreCase))
            return build;
        var tables = DBManager.Getinstance().GetResanimAsset_defaultList();
        if (tables.LocalAnimAsset.GetValueOrDefault(data.Prefab)?.RawData is not { ReplaceSan: not 0, Build.Length: > 0 } defaults)
            return build;
        int sanity = GameApp.Instance.UnitManager.PlayerSelfSan;
        int maxSanity = GameApp.Instance.UnitManager.Self?.Data?.Prop[ValueType.PropSanityMax] ?? FullSanity;
        return sanity != PropData.Unset && maxSanity * defaults.ReplaceSan * 0.01f > sanity ? defaults.ReplaceBuild : build;
    }

    /// <param name="build">The unit's images. Empty to keep the current ones.</param>
    /// <param name="bank">The group of animations to choose from. Empty for the unit's default.</param>
    /// <param name="percent">How much of the animation is played; 0 for all.</param>
    /// <returns>Whether the animation plays, or will as soon as it is loaded.</returns>
    public virtual bool DoAction(string anim, bool loop, string build = "", string bank = "", int percent = 0, float speed = 1)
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

        // A placeholder for missing files doesn't have the unit's animations.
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

    /// <summary>Replaces all earlier changes of the unit's appearance.</summary>
    public virtual void ON_Server_AnimState_Update(Server_AnimState_Update message)
    {
        if (WexaAnimRender == null)
            return;
        if (FirstLoadLock)
        {
            waitingAppearance = message.Clone();
            return;
        }
        ChangeAppearance(message);
        ShowAppearance();
    }

    void ChangeAppearance(Server_AnimState_Update message)
    {
        var overridden = GDictionary<uint, bool>.New();
        WexaAnimRender!.ClearHideLayers();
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
            ApplyAvatar(overridden, message.ObjId);
        GDictionary<uint, bool>.Delete(overridden);
        ChangeColors(message);
    }

    void ShowAppearance()
    {
        WexaAnimRender!.LoadAssetsSync();
        WexaAnimRender.TryAnyAnimation();
        WexaAnimRender.Invalidate();
    }

    /// <summary>Plays the sound of a frame, if it has one.</summary>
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

    /// <param name="state">A prefab and its state, such as "door#open".</param>
    public void PlayStateSounds(string state, bool entering)
    {
        if (SoundsOf(state) is not { } sounds)
            return;
        foreach (string name in (entering ? sounds.OnEnterAudios : sounds.OnExitAudios) ?? [])
            SoundManager.Instance.PlaySound(name, PrefabRootObj, 1);
    }

    static Resprefab_state_audio? SoundsOf(string state) =>
        DBManager.Getinstance().GetResprefab_state_audioList().ConfigDic.GetValueOrDefault(state);

    void OverrideSymbol(string symbol, string build, string replacement, Dictionary<uint, bool> overridden)
    {
        WexaAnimRender!.AddSymbolOverride(symbol, build, replacement);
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
