using System.Numerics;

namespace PallixResource;

// Additional members of rows. Most contain values from text cells, so that each cell is only parsed once. They aren't columns, so
// they are neither sent, compared nor copied.

public sealed partial class ResActBtnCfg
{
    /// <summary>The criteria by which the button sorts its targets.</summary>
    public readonly List<int> LTargetFilterLst = [];

    /// <summary>The prefabs of units that the button never targets.</summary>
    public readonly HashSet<string> LPreSelectBlackLst = [];

    public readonly List<int> LInvalidLockType = [];

    /// <summary>The prefabs of enemies that the switch button never locks.</summary>
    public readonly HashSet<string> SwitchBlackItems = [];
}

public sealed partial class Resactionbutton_merge
{
    public readonly List<int> ActionIDLst = [];
}

public sealed partial class Resactivity
{
    public Dictionary<string, int> mCost = [];

    /// <summary>The date in the column Icon.</summary>
    public DateTime mIcon;
}

public sealed partial class Resbuff_status
{
    public readonly List<int> BuffPositionLst = [];

    /// <summary>The effect that is drawn on the unit with the buff, or 0.</summary>
    public int EffectID;

    /// <summary>1 above the head, 2 on the body, 3 under the feet.</summary>
    public int EffectPos;
}

public sealed partial class Rescli_effect
{
    /// <summary>Null if the effect looks the same under all conditions.</summary>
    public List<string>? ConditionMapping;
}

public sealed partial class Reshandbook
{
    public bool IsBoss => TopSub == "1,3";

    public bool IsAnimal => TopSub.StartsWith('1');
}

public sealed partial class Reshomeareaopen
{
    public Dictionary<int, int> NeedItemDict = [];
    public Dictionary<int, int> NeedCurrencyDict = [];
}

public sealed partial class Reshomestructure_global
{
    /// <summary>
    /// Where players stand to use the structure. X is the distance to the right, and Y the distance away from the camera.
    /// </summary>
    public Vector2 Offset;
}

public sealed partial class Resitem_template
{
    public List<string> tags = [];

    partial void OnClear() => tags = [];
}

public sealed partial class Respersonalworld_theme
{
    public readonly List<int> Settings = [];

    /// <summary>Set by scripts.</summary>
    public bool Unlock;
}

public sealed partial class Resprefab_state_audio
{
    public List<FrameAudio>? FrameAudios;
    public List<string>? OnEnterAudios;
    public List<string>? OnExitAudios;
}

/// <summary>A sound that starts at a frame of an animation.</summary>
public sealed class FrameAudio
{
    public int KeyFrame;
    public string? AudioPath;
}

public sealed partial class Resrecipe
{
    /// <summary>The number of each ingredient, by item id.</summary>
    public readonly Dictionary<int, int> Table = [];

    partial void OnClear() => Table.Clear();
}

public sealed partial class Resskill
{
    /// <summary>The id of the skill's target, 1 if the target is the locked unit, or 0 if there is no target.</summary>
    public int SkillTarget;

    public List<int>? SkillTargets;
    public List<int>? TargetRangeLst;
    public Vector2 SkillRect;
}

/// <summary>Lists that scripts may fill.</summary>
public sealed partial class Resmainroleinfo
{
    public readonly List<int> m_HairList = [];
    public readonly List<int> m_FaceList = [];
    public readonly List<int> m_FacialList = [];
    public readonly List<int> m_MakeupList = [];
    public readonly List<int> m_MoustacheList = [];
    public readonly List<int> m_DefaultList = [];
}

public sealed partial class Resstructure_template
{
    public List<string> tags = [];
    public List<string> receive_tags = [];
}

public sealed partial class Ressullbeck_new_order
{
    public readonly List<List<string>> IngredientsLst = [];
    public readonly List<string> CoinsIconLst = [];
    public readonly List<int> NormalCoinsNumLst = [];
    public readonly List<int> SliverCoinsNumLst = [];
}

public sealed partial class Ressymbols
{
    public Vector3 OffsetPos;
}

public sealed partial class Ressymbolvisiable
{
    public readonly List<string> m_HideList = [];
}

public sealed partial class Restranscript
{
    public int SortIndex;
    public int EnterMinxNum;
    public int EnterMaxNum;

    /// <summary>The category in which the dungeon is listed.</summary>
    public int DugeonType;

    // The requirement for entering. At most one of these is set.
    public int NeedLevel;
    public int NeedMission;
    public int NeedCompletedDungeonID;

    /// <summary>Filled by scripts.</summary>
    public readonly Dictionary<int, int> EnterCondition = [];

    public readonly List<PrefabInfo> prefabs = [];
    public readonly List<string> EndBackGrounds = [];

    /// <summary>An object in the background of the selection screen.</summary>
    public readonly record struct PrefabInfo(string name, string ani, Vector3 pos);
}

public sealed partial class Restranscript_roledefault
{
    public readonly Dictionary<int, int> equipSlot = [];
}
