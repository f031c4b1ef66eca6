using Engine;
using Tovrin;

namespace Game;

/// <summary>The player can lock a unit: the attack button attacks it until it is dead or out of sight.</summary>
public sealed partial class InteractionManager
{
    /// <summary>The text "{owner}'s {name}".</summary>
    const int NameOfBound = 50000031;

    // Types of locked units
    const int WithHealth = 0;
    const int WithoutHealth = 2;

    /// <summary>Seconds of real time in which a dying unit can't be a target again.</summary>
    const double DyingSeconds = 1;

    readonly CLockedInfo lockedInfo = new();
    readonly CPreSelectionInfo preSelectInfo = new();
    double dyingReportTime;

    /// <summary>The unit that the player has locked as the target; 0 if there is none.</summary>
    public uint CurrentLockObjectID { get; set; }

    /// <summary>The locked unit; null if there is none, or if it is gone.</summary>
    internal UnitBase? Locked => GameApp.Instance.UnitManager.GetUnitByObjId(CurrentLockObjectID);

    /// <summary>The dying unit that the player has just tried to attack; 0 if there is none. The server rejects such attacks.</summary>
    public uint DyingUnitID { get => Clock.RealTime < dyingReportTime + DyingSeconds ? field : 0; internal set; }

    /// <summary>Whether the attack button stays on a locked target, instead of choosing a new one for each attack.</summary>
    public bool IsLockModel
    {
        get;
        set
        {
            field = value;
            if (Home == null && Find(AttackButton) is { } button && (!value || button is InteractionAttackBtnUnLock))
                Register(CreateButton(AttackButton, button.Btn)!);
        }
    }

    /// <summary>If targets aren't locked: 0 attacks the weakest enemy first, other values the nearest.</summary>
    public int UnLockModelSelectType { get; set; }

    public int PreSelectionCount => FinalPreSelectList.Count;

    /// <summary>Squared distance at which a unit is unlocked.</summary>
    float MaxLockSqrLength => field == 0 ? field = DBManager.Getinstance().GetResgamesettingList().GetNumber("MaxLockSqrLength", 196) : field;

    public uint GetLockedID() => CurrentLockObjectID;

    /// <summary>Describes the locked unit; null if there is none. The record is reused.</summary>
    public CLockedInfo? GetLockedInfo()
    {
        if (Locked is not { Alive: true } unit)
            return null;
        lockedInfo.Fill(unit);
        lockedInfo.HasHealth = lockedInfo.propHealthCurrent > 0;
        lockedInfo.lockType = lockedInfo.HasHealth ? WithHealth : WithoutHealth;
        return lockedInfo;
    }

    /// <summary>Describes a marked unit; null if there is none. The record is reused.</summary>
    public CPreSelectionInfo? GetPreSelectionInfo(int index)
    {
        if (index < 0 || index >= FinalPreSelectList.Count)
            return null;
        var unit = GameApp.Instance.UnitManager.GetUnitByObjId(FinalPreSelectList[index]);
        bool gray = true;
        foreach (var button in Btns.Values)
            gray &= !button.AllMyTargets.Contains(unit!);
        return preSelectInfo.ConvertUnit(unit, gray) ? preSelectInfo : null;
    }

    /// <summary>Shows the locked unit on the switch button.</summary>
    public void ResetLockImage(UnitBase? unit) => (Find(SwitchButton) as InteractionSwitchBtn)?.ResetBtnImge(unit);

    public void ON_Server_Play_Action_Rsp(Server_Play_Action_Rsp message)
    {
        const int Dying = 2;
        if (message.Errorcode == Dying)
            (DyingUnitID, dyingReportTime) = ((uint)message.ObjId, Clock.RealTime);
        if (message.ActionType == Com_Actions.Equip)
            nextWeapon = 0;
    }

    void TryReleaseCurrentLockUnit()
    {
        if (CurrentLockObjectID == 0)
            return;
        bool isOnTheWay = walk.PurposeFor(Host!)?.TargetUnit == CurrentLockObjectID;
        if (CanStayLocked(Locked, isOnTheWay))
            return;
        CurrentLockObjectID = 0;
        if (isOnTheWay)
            StopPathLogic();
    }

    /// <param name="isOnTheWay">The player is walking to the unit, which may be far away.</param>
    bool CanStayLocked(UnitBase? unit, bool isOnTheWay) => unit is { Alive: true, Data.OwnerID: 0 }
        && CurrentLockObjectID != DyingUnitID
        && (isOnTheWay ? CanBeLit(Host!, unit) : unit.SqrLengthWithHost < MaxLockSqrLength && InteractionHelper.CheckInLightArea(unit))
        && (unit.Data.Prop[ValueType.PropHealthCurrent] > 0 || !unit.HasServerComponentOrTag(UnitCompFlag.Health));

    /// <summary>What scripts show of a locked or marked unit.</summary>
    [ForScripts]
    public abstract class ShownUnit
    {
        public int targetObjId { get; private protected set; }

        public string name { get; private protected set; } = "";

        public int propHealthCurrent { get; private protected set; }

        public int propHealthMax { get; private protected set; }

        public int propNum { get; private protected set; }

        /// <summary>0 for a locked unit with health, otherwise 2.</summary>
        public int lockType { get; internal set; }

        /// <summary>Only for scripts. The game doesn't use the value.</summary>
        public string displayText { get; set; } = "";

        internal void Fill(UnitBase unit)
        {
            var data = unit.Data!;
            targetObjId = (int)data.UserObjId;
            name = unit.IsPlayer ? data.Name : LanguageManager.Instance.GetText(data.Name);
            if (unit.BoundTo is { Length: > 0 } owner)
                name = LanguageManager.Instance.GetTextNotParseValue(NameOfBound, owner, name);
            propHealthCurrent = data.Prop[ValueType.PropHealthCurrent];
            propHealthMax = data.Prop[ValueType.PropHealthMax];
            propNum = data.Prop[ValueType.PropNum];
        }
    }

    [ForScripts]
    public sealed class CLockedInfo : ShownUnit
    {
        public bool HasHealth { get; internal set; }

        /// <inheritdoc cref="ShownUnit.displayText"/>
        public bool IsExist { get; set; }
    }

    [ForScripts]
    public sealed class CPreSelectionInfo : ShownUnit
    {
        /// <summary>The unit needs a different tool.</summary>
        public bool GrayName { get; private set; }

        /// <inheritdoc cref="ShownUnit.displayText"/>
        public float Distance2PlayerSelf { get; set; }

        /// <returns>False if the unit is gone.</returns>
        public bool ConvertUnit(UnitBase? unit, bool gray)
        {
            if (UnitBase.IsDestroyed(unit))
                return false;
            Fill(unit);
            (lockType, GrayName) = (WithoutHealth, gray);
            return true;
        }

        /// <summary>Copies a record that a script has filled.</summary>
        public void Convert(PreSelectionInfo info)
        {
            (targetObjId, displayText, lockType, name, GrayName) = (info.targetObjId, info.displayText, info.lockType, info.name, false);
            (propHealthCurrent, propHealthMax, propNum) = (info.propHealthCurrent, info.propHealthMax, info.propNum);
            Distance2PlayerSelf = info.Distance2PlayerSelf;
        }
    }

    [ForScripts]
    public record struct PreSelectionInfo(
        int targetObjId, string displayText, int lockType, int propHealthCurrent, int propHealthMax, string name, int propNum,
        float Distance2PlayerSelf);
}
