/*
 * Turns an AvatarInfo into builds, symbol overrides, visible layers and colours on a JAnimRender.
 * ChangeRoleAvatar resets the figure and sorts the parts, while ChangeBG_RoleAvatar works on the
 * figure as it is. Both add the undressed build, set the layers for a head without a hat, add the
 * parts one by one and paint last. A set of skin symbols is passed along with the parts:
 * FindWearable extends it, and the skin colour is then applied to the whole set, so painting has
 * to follow dressing.
 */
using Engine.Graphics;
using PallixResource;

namespace Game;

/// <summary>Dresses the figures of players that windows show without a unit.</summary>
public static partial class UtilFunc
{
    /// <summary>The undressed build.</summary>
    internal const string NakedPlayer = "player_nude";

    // Types of parts that are treated differently.
    const int FacialPart = 3;
    const int MakeupPart = 4;
    const int BeardPart = 5;
    const int HatPart = 6;
    const int BodyPart = 7;
    const int LegPart = 9;

    /// <summary>
    /// Includes the symbol for hair under a hat, so that the hair colour applies with and without
    /// one.
    /// </summary>
    static readonly string[] hairSymbols = ["hair", "hairfront", "hairpigtails", "hair_hat"];
    /// <summary>
    /// The symbols that start each figure's skin set. They are copied into a new set per call,
    /// because parts add their own symbols, which must not carry over to the next figure.
    /// </summary>
    static readonly string[] skinSymbols = ["headbase_hat", "headbase", "arm_upper_skin", "nose"];

    /// <summary>Undresses a figure, dresses it again and starts its animation.</summary>
    public static void ChangeRoleAvatar(JAnimRender? renderer, AvatarInfo info)
    {
        if (renderer == null)
            return;
        // The renderer may have shown another appearance, so its overrides, hidden symbols and
        // colours are removed before anything is added.
        renderer.ClearOverrrideBuild();
        renderer.ClearSymbolOverride();
        renderer.ClearHideSymbols();
        renderer.OverSymbolsColor.Clear();
        renderer.AssetList.Clear();
        renderer.mLayerSpace = 0.2f;
        renderer.AddOverrideBuild(NakedPlayer);
        // These are the layers of a figure without a hat. A hat among the parts changes some of
        // them again, so this has to come before the loop.
        ShowLayers(renderer, visible: false, "HAT", "LANTERN_OVERLAY", "ARM_carry", "HAIR_HAT", "HEAD_HAT");
        ShowLayers(renderer, visible: true, "HAIR_NOHAT", "HAIR", "HEAD");
        var skin = new HashSet<string>(skinSymbols);
        foreach (int part in SortParts(info))
            ChangeAvatar(renderer, skin, part);
        // A slot that is missing from AvatarColor leaves its symbols unpainted, and a slot without
        // a case below paints nothing.
        foreach (var (slot, color) in info.AvatarColor)
        {
            IEnumerable<string> symbols = slot switch
            {
                0 => skin,
                1 => hairSymbols,
                4 => ["makeup"],
                5 => ["beard"],
                _ => [],
            };
            Paint(renderer, symbols, color);
        }
        renderer.PlayLoop = true;
        renderer.ShowAtOnce();
    }

    /// <summary>Dresses a figure in an animated background, without interrupting its animation.</summary>
    /// <param name="previous">Unused: scripts pass the previous appearance.</param>
    public static void ChangeBG_RoleAvatar(JAnimRender? renderer, AvatarInfo info, AvatarInfo? previous)
    {
        if (renderer == null)
            return;
        renderer.AddOverrideBuild(NakedPlayer);
        ShowLayers(renderer, visible: false, "LANTERN_OVERLAY", "ARM_carry", "HAT", "HAIR_HAT", "HEAD_HAT");
        ShowLayers(renderer, visible: true, "HAIR_NOHAT", "HAIR", "HEAD");
        var skin = new HashSet<string>(skinSymbols);
        // The parts come in the dictionary's order, without SortParts, so a facial part is put on
        // even if there is no makeup part.
        foreach (int part in info.Avatar.Values)
            ChangeBackgroundAvatar(renderer, skin, part);
        foreach (var (slot, color) in info.AvatarColor)
        {
            // The beard takes the hair colour of slot 1 here, and slots 4 and 5 are passed over.
            if (slot == 0)
                Paint(renderer, skin, color);
            else if (slot == 1)
                Paint(renderer, ["beard", .. hairSymbols], color);
        }
    }

    static void Paint(JAnimRender renderer, IEnumerable<string> symbols, Color color)
    {
        foreach (string symbol in symbols)
            renderer.OverrideSymbolsColor(symbol, color);
    }

    /// <summary>The face is only put on with both of its parts. The legs come first, so that everything else covers them.</summary>
    static IEnumerable<int> SortParts(AvatarInfo info)
    {
        // The types 1, 3, 4, 7 and 9 come out as 3, 4, 9, 1, 7. Without type 4, type 3 is skipped
        // here and again in the loop below, so it is not worn at all.
        if (info.Avatar.TryGetValue(FacialPart, out int facial) && info.Avatar.TryGetValue(MakeupPart, out int makeup))
        {
            yield return facial;
            yield return makeup;
        }
        if (info.Avatar.TryGetValue(LegPart, out int leg))
            yield return leg;
        foreach (var (type, part) in info.Avatar)
        {
            if (type is not (FacialPart or MakeupPart or LegPart))
                yield return part;
        }
    }

    /// <summary>
    /// Face, makeup and beard only override single symbols and return. The other types reach the
    /// last line, where their whole build is added. A part that FindWearable rejects changes
    /// nothing.
    /// </summary>
    static void ChangeAvatar(JAnimRender renderer, HashSet<string> skin, int id)
    {
        if (FindWearable(id, skin) is not { Recourse: var build } part)
            return;
        switch (part.Part)
        {
            case FacialPart:
                renderer.AddSymbolOverride("face", build, "face");
                renderer.AddSymbolOverride("face", build, "nose");
                return;
            case MakeupPart:
                renderer.AddSymbolOverride("face", build, "makeup");
                renderer.AddSymbolOverride("mirror", "swap_mirror", "swap_mirror");
                return;
            case BeardPart:
                renderer.AddSymbolOverride("beard", build, "beard");
                renderer.AddSymbolOverride("mirror", "swap_mirror", "swap_mirror");
                return;
            case HatPart:
                MakeRoomForHat(renderer, part);
                break;
            case BodyPart:
                // A Skirt of 0 shows the skirt layer; 1 or more hides it.
                renderer.ChangeLayerVisiable(part.Skirt < 1, "skirt");
                break;
        }
        renderer.AddOverrideBuild(build);
    }

    /// <summary>
    /// Unlike in ChangeAvatar, facial and beard parts add their whole build as well as an override,
    /// and makeup adds just the override. A hat selects the HAIR_HAT layer whatever its Hat value
    /// is.
    /// </summary>
    static void ChangeBackgroundAvatar(JAnimRender renderer, HashSet<string> skin, int id)
    {
        if (FindWearable(id, skin) is not { Recourse: var build } part)
            return;
        if (part.Part == HatPart)
        {
            ShowLayers(renderer, visible: true, "HAT", "HAIR_HAT", "HEAD");
            ShowLayers(renderer, visible: false, "HEAD_HAT", "HAIR_NOHAT", "HAIR");
        }
        if (part.Part != MakeupPart)
            renderer.AddOverrideBuild(build);
        if (part.Part == FacialPart)
            renderer.AddSymbolOverride("face", build, "nose");
        else if (part.Part == MakeupPart)
            renderer.AddSymbolOverride("face", build, "makeup");
        else if (part.Part == BeardPart)
            renderer.AddSymbolOverride("beard", build, "beard");
    }

    /// <summary>Returns the part if it has an image, and adds those of its symbols that show skin to the set.</summary>
    static Resavatarpart? FindWearable(int id, HashSet<string> skin)
    {
        // Id 0, an id without a table row and a part without an image give null, and their skin
        // symbols are not added.
        if (id == 0 || AvatarInfo.PartOf(id) is not { Recourse.Length: > 0 } part)
            return null;
        // The names are separated by commas and may be quoted: "a","b" adds a and b. An empty text
        // adds nothing, and a name that is already in the set has no further effect.
        foreach (string symbol in part.ChangeSkin.Split(',', StringSplitOptions.RemoveEmptyEntries))
            skin.Add(symbol.Replace("\"", ""));
        return part;
    }

    static void MakeRoomForHat(JAnimRender renderer, Resavatarpart hat)
    {
        ShowLayers(renderer, visible: true, "HAT", "HEAD");
        ShowLayers(renderer, visible: false, "HEAD_HAT", "HAIR_NOHAT");
        // With a Hat of 1, HAIR is shown and HAIR_HAT hidden; with 0 it is the other way round.
        // HAIR_NOHAT stays hidden in both cases.
        bool showsAllHair = hat.Hat >= 1;
        renderer.ChangeLayerVisiable(showsAllHair, "HAIR");
        renderer.ChangeLayerVisiable(!showsAllHair, "HAIR_HAT");
    }

    static void ShowLayers(JAnimRender renderer, bool visible, params ReadOnlySpan<string> layers)
    {
        foreach (string layer in layers)
            renderer.ChangeLayerVisiable(visible, layer);
    }
}
