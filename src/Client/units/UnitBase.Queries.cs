using Tovrin;

namespace Game;

public partial class UnitBase
{
    public int Level => Data == null ? 0
        : Data.Prop[ValueType.PropNewLevel] is not 0 and var level ? level : Data.Prop[ValueType.PropLevel];

    public bool IsGhost => Data?.Prop[ValueType.PropGhostFlag] == 1;

    /// <summary>From 0 to 1. Units without this property are sane.</summary>
    public float Sanity => Data?.Prop is { } state && state[ValueType.PropSanityMax] is > 0 and var maxSanity
        ? Math.Clamp(state[ValueType.PropSanityCurrent] / (float)maxSanity, 0, 1)
        : 1;

    public bool IsPlayer => Data?.NewType == NewUnitType.Player;

    public bool IsDamp => Component?.GetComponent<WetComponent>() != null;

    /// <summary>Whether this is the local player's unit.</summary>
    public bool BSelf => Data != null && Data.UserId == GameApp.Instance.GameData.Self.SelfUserId;

    /// <summary>Players see their own unit even while it is invisible to others.</summary>
    public bool IsHidden => Data != null && (Data.Prop[ValueType.PropHide] != 0 || Data.InvisableCamp == 1 && !BSelf);

    /// <summary>Whether the unit's objects exist in the scene. The figure may still be loading.</summary>
    public bool BLoadSkinComplete => Skin is { HasPrefabRootObj: true, SkinObj: not null };

    /// <summary>The name of the only player who can use the unit. Empty if everybody can.</summary>
    public string BoundTo => Data?.Prop.GetPropString(ValueType.PropBindingUser, "") ?? "";

    public string GetCreateName(UnitData data) => data.Name;

    public bool HasServerComponentOrTag(UnitCompFlag flag) => Alive && (Data.Prop[ValueType.PropCompFlag] & (int)flag) != 0;

    public bool IsSameCamp(UnitBase? other) =>
        Alive && !IsDestroyed(other) && CampOf(other) != 0 && CampOf(other) == CampOf(this);

    public bool IsEnemyPlayer(UnitBase? other) => IsEnemy(other) && other!.HasServerComponentOrTag(UnitCompFlag.Player);

    public bool IsEnemySummon(UnitBase? other) => IsEnemy(other) && !other!.HasServerComponentOrTag(UnitCompFlag.Player);

    public virtual bool IsSyncLocked() => false;

    public virtual bool IsLocked() => false;

    /// <summary>Shows in the main window which unit the player has locked on to.</summary>
    public virtual void NotifyLockInfo(bool bShow, int type)
    {
        var lockInfo = new ClientLua_LockUnitMsg { lockType = type };
        if (bShow && Data != null)
        {
            lockInfo.targetObjId = Data.UserObjId;
            lockInfo.name = GetCreateName(Data);
            lockInfo.propHealthCurrent = Data.Prop.GetPropUint(ValueType.PropHealthCurrent, PropData.Unset);
            lockInfo.propHealthMax = Data.Prop.GetPropUint(ValueType.PropHealthMax, PropData.Unset);
            lockInfo.propNum = Data.Prop.GetPropUint(ValueType.PropNum, PropData.Unset);
        }
        GameEvents.MainWnd_onSetLockInfo.Raise(lockInfo);
    }

    static int CampOf(UnitBase unit) => unit.Data?.Prop[ValueType.PropFightCamp] ?? 0;

    bool IsEnemy(UnitBase? other) => Alive && !IsDestroyed(other) && CampOf(other) != 0 && CampOf(other) != CampOf(this);
}
