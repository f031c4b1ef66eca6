using System.Numerics;
using Engine.Graphics;
using Tovrin;

namespace Game;

/// <summary>The parts and colours that a player has chosen. The next change of appearance shows them.</summary>
public partial class UnitSkinBase
{
    /// <summary>The signal above one of the hats.</summary>
    internal const string HatSignal = "qr53_hatsignal";

    const string HatSymbol = "swap_hat";
    const string HatWithSignal = "npc_qr53_hat";

    // Types of parts that are treated differently.
    const uint SkinColor = 0;
    const uint FacePart = 3;
    const uint MakeupPart = 4;
    const uint HatPart = 6;
    const uint LegPart = 9;

    /// <summary>Which symbols have the colour of a part.</summary>
    static readonly Dictionary<uint, string[]> coloredSymbols = new()
    {
        [SkinColor] = ["headbase_hat", "headbase", "arm_upper_skin", "nose"],
        [1] = ["beard", "hair", "hairfront", "hairpigtails", "hair_hat"],
        [MakeupPart] = ["makeup"],
        [5] = ["beard"],
    };

    readonly Dictionary<uint, string> builds = [];
    readonly Dictionary<uint, Color> buildColors = [];

    /// <summary>Additional symbols with the colour of the skin.</summary>
    readonly Dictionary<string, bool> skinParts = [];

    /// <summary>The name of the build (the images) of the player's role.</summary>
    public string roleBuild { get; private set; } = "";

    public void SetAvatarProp(Avatar? avatar)
    {
        if (avatar == null)
            return;
        if (avatar.ModId != 0)
        {
            skinParts.Clear();
            roleBuild = DBManager.Getinstance().GetResmainroleinfo(avatar.ModId)?.Build ?? roleBuild;
        }
        foreach (var skin in avatar.Avatarlist)
        {
            if (DBManager.Getinstance().GetResavatarpart((int)skin.Value) is not { } part)
                continue;
            builds[skin.Part] = part.Recourse;

            // Load the part together with the figure's other files. Otherwise, a new player would be bald for a moment.
            if (part.Recourse.Length > 0)
                WexaAnimRender?.AddAssets(part.Recourse);
            foreach (string symbol in part.ChangeSkin.Split(',', StringSplitOptions.RemoveEmptyEntries))
                skinParts.TryAdd(symbol.Replace("\"", ""), true);
        }
        foreach (var color in avatar.Avatarcolor)
            buildColors[color.Part] = new Color(color.R / 255f, color.G / 255f, color.B / 255f);
    }

    /// <summary>Puts on a part.</summary>
    /// <param name="buildOverride">Parts that are already replaced by something else.</param>
    public void ChangeAvatar(JAnimRender renderer, Dictionary<uint, bool> buildOverride, uint part, string resource)
    {
        switch (part)
        {
            case MakeupPart:
                renderer.AddSymbolOverride("face", resource, "makeup");
                break;
            case FacePart:
                renderer.AddSymbolOverride("face", resource, "face");
                renderer.AddSymbolOverride("face", resource, "nose");
                break;
            default:
                if (!buildOverride.GetValueOrDefault(part))
                    renderer.AddOverrideBuild(resource);
                break;
        }
    }

    /// <summary>Does nothing, unless scripts replace it.</summary>
    public void OverrideSymbolWithoutCompare(string key, uint id) { }

    /// <summary>Does nothing, unless scripts replace it.</summary>
    public void ChangeAvatarColor(string key, uint r, uint g, uint b) { }

    void ApplyAvatar(Dictionary<uint, bool> overridden, uint objId)
    {
        var renderer = WexaAnimRender!;
        renderer.AddOverrideBuild(UtilFunc.NakedPlayer);
        if (builds.TryGetValue(FacePart, out string? face) && builds.TryGetValue(MakeupPart, out string? makeup))
        {
            ChangeAvatar(renderer, overridden, FacePart, face);
            ChangeAvatar(renderer, overridden, MakeupPart, makeup);
        }
        if (builds.TryGetValue(LegPart, out string? legs))
            ChangeAvatar(renderer, overridden, LegPart, legs);
        foreach (var (part, resource) in builds)
        {
            if (part is not (FacePart or MakeupPart or LegPart))
                ChangeAvatar(renderer, overridden, part, resource);
        }
        ShowHatSignal(objId, overridden.GetValueOrDefault(HatPart));
        foreach (var (part, color) in buildColors)
            Paint(part, color);
    }

    /// <summary>One of the hats has a signal above it.</summary>
    void ShowHatSignal(uint objId, bool hatOverridden)
    {
        if (!builds.TryGetValue(HatPart, out string? hat))
            return;
        if (hat == HatWithSignal && !hatOverridden)
            AnimationManager.Instance.AttachPlayerSymbol(objId, HatSignal, HatSymbol, new Vector3(0, 1.5f, 0));
        else
            AnimationManager.Instance.RemovePlayerSymbols(objId, HatSignal);
    }

    void Paint(uint part, Color color)
    {
        foreach (string symbol in coloredSymbols.GetValueOrDefault(part, []))
            WexaAnimRender!.OverrideSymbolsColor(symbol, color);
        if (part != SkinColor)
            return;
        foreach (string symbol in skinParts.Keys)
            WexaAnimRender!.OverrideSymbolsColor(symbol, color);
    }

    void ResetAvatar()
    {
        builds.Clear();
        buildColors.Clear();
        skinParts.Clear();
        roleBuild = "";
    }
}
