using Engine;
using Tovrin;

namespace Game;

/// <summary>The player keeps an eye on one unit, which the attack button attacks until it is dead or out of sight.</summary>
public sealed partial class InteractionManager
{
    /// <summary>"{owner}'s {thing}".</summary>
    const int NameOfBound = 50000031;

    const int WithHealth = 0;
    const int WithoutHealth = 2;

    /// <summary>Seconds of real time for which one that is dying can't be chosen again.</summary>
    const double TimeOfDying = 1;

    readonly CLockedInfo lockedInfo = new();
    readonly CPreSelectionInfo preSelectInfo = new();
    double lastLockOfDying;

    /// <summary>0: none.</summary>
    public uint CurrentLockObjectID { get; set; }

    /// <summary>None once it has left.</summary>
    internal UnitBase? Locked => GameApp.Instance.UnitManager.GetUnitByObjId(CurrentLockObjectID);

    /// <summary>The server has refused it, as it is dying; 0: none.</summary>
    public uint DyingUnitID { get; private set; }

    /// <summary>A unit stays chosen until the player chooses another; else the attack button finds one for each blow.</summary>
    public bool IsLockModel
    {
        get;
        set
        {
            field = value;
            if (Home == null && Find(AttackButton) is { } button && (!value || button is InteractionAttackBtnUnLock))
                Register(Make(AttackButton, button.Btn));
        }
    }

    /// <summary>Without a lock: 0 attacks the weakest first, others the nearest.</summary>
    public int UnLockModelSelectType { get; set; }

    public int PreSelectionCount => FinalPreSelectList.Count;

    /// <summary>Squared: who is farther away is no longer chosen.</summary>
    float MaxLockSqrLength => field == 0
        ? field = DBManager.Getinstance().GetResgamesettingList().GetNumber("MaxLockSqrLength", 196)
        : field;

    public uint GetLockedID() => CurrentLockObjectID;

    /// <summary>About the one that the player keeps an eye on; null without one. The record is the same each time.</summary>
    public CLockedInfo? GetLockedInfo()
    {
        if (Locked is not { Alive: true } unit)
            return null;
        lockedInfo.Fill(unit);
        lockedInfo.HasHealth = lockedInfo.propHealthCurrent > 0;
        lockedInfo.lockType = lockedInfo.HasHealth ? WithHealth : WithoutHealth;
        return lockedInfo;
    }

    /// <summary>About one that is marked on the screen; null without one. The record is the same each time.</summary>
    public CPreSelectionInfo? GetPreSelectionInfo(int index)
    {
        if (index < 0 || index >= FinalPreSelectList.Count)
            return null;
        var unit = GameApp.Instance.UnitManager.GetUnitByObjId(FinalPreSelectList[index]);
        bool gray = true;
        foreach (var button in buttons)
            gray &= !button.AllMyTargets.Contains(unit!);
        return preSelectInfo.ConvertUnit(unit, gray) ? preSelectInfo : null;
    }

    /// <summary>Shows on the switch button whom the player keeps an eye on.</summary>
    public void ResetLockImage(UnitBase? unit) => (Find(SwitchButton) as InteractionSwitchBtn)?.ResetBtnImge(unit);

    public void ON_Server_Play_Action_Rsp(Server_Play_Action_Rsp message)
    {
        const int Dying = 2;
        if (message.Errorcode == Dying)
            (DyingUnitID, lastLockOfDying) = ((uint)message.ObjId, Clock.RealTime);
    }

    internal void ForgetDying() => DyingUnitID = 0;

    /// <summary>Chooses a unit until it is dead or out of sight.</summary>
    internal void Lock(UnitBase unit)
    {
        CurrentLockObjectID = unit.Data!.UserObjId;
        ResetLockImage(unit);
    }

    internal void Unlock()
    {
        CurrentLockObjectID = 0;
        ResetLockImage(null);
    }

    void TryReleaseCurrentLockUnit()
    {
        if (CurrentLockObjectID == 0 || CanStayLocked(Locked))
            return;
        bool isItsWalk = isBufferFull && bufferedActInfo.TargetUnit == CurrentLockObjectID;
        Unlock();
        if (isItsWalk)
            StopPathLogic();
    }

    bool CanStayLocked(UnitBase? unit) => unit is { Alive: true, Data.OwnerID: 0 }
        && CurrentLockObjectID != DyingUnitID
        && unit.SqrLengthWithHost < MaxLockSqrLength
        && (unit.Data.Prop[ValueType.PropHealthCurrent] > 0 || !unit.HasServerComponentOrTag(UnitCompFlag.Health))
        && InteractionHelper.CheckInLightArea(unit);

    void AutoClearDayLock()
    {
        if (DyingUnitID != 0 && Clock.RealTime - lastLockOfDying >= TimeOfDying)
            ForgetDying();
    }

    /// <summary>What the marks on the screen show of a unit.</summary>
    [ForScripts]
    public abstract class ShownUnit
    {
        public int targetObjId { get; private set; }

        public string name { get; private set; } = "";

        public int propHealthCurrent { get; private set; }

        public int propHealthMax { get; private set; }

        public int propNum { get; private set; }

        /// <summary>0: it has health left.</summary>
        public int lockType { get; internal set; }

        /// <summary>For scripts, which put their own there.</summary>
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
        /// <summary>It takes another tool.</summary>
        public bool GrayName { get; private set; }

        /// <inheritdoc cref="ShownUnit.displayText"/>
        public float Distance2PlayerSelf { get; set; }

        /// <returns>False when the unit is gone.</returns>
        public bool ConvertUnit(UnitBase? unit, bool gray)
        {
            if (UnitBase.IsDestroyed(unit))
                return false;
            Fill(unit);
            (lockType, GrayName) = (WithoutHealth, gray);
            return true;
        }
    }
}
