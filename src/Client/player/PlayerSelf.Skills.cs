using PallixResource;
using Tovrin;

namespace Game;

/// <summary>The skills that the player has learned, and their cooldowns.</summary>
public partial class PlayerSelf
{
    // Ids of what the player's character says when a skill can't be used

    /// <summary>"It has to rest."</summary>
    const int OnCooldown = 5242003;

    /// <summary>"Not without a soul."</summary>
    const int NeedsSoul = 5242004;

    /// <summary>"My weapon is worn out."</summary>
    const int WeaponWornOut = 5242005;

    /// <summary>"There is nobody to fight."</summary>
    const int NeedsEnemy = 5242000;

    // Types of cooldowns
    const int CdOfSkill = 0;
    const int CdOfStrength = 2;

    /// <summary>The precondition of skills that need a locked target.</summary>
    const int OnlyWithLock = 4;

    /// <summary>Forgotten skills leave a null, so that the others keep their slots.</summary>
    public List<Resskill?> SkillContrainer { get; set; } = [];

    static bool AtHome => GameApp.Instance.GameData.CurLevelData.CurPlayModel == WorldType.WorldHome;

    public Resskill? GetSkillFromContrainer(int skillID) => SkillContrainer.Find(skill => skill?.ID == skillID);

    public void AddSkill2Contrainer(Resskill? skill)
    {
        if (skill == null)
            return;
        int slot = SkillContrainer.FindIndex(known => known?.ID == skill.ID);
        if (slot < 0)
            slot = SkillContrainer.IndexOf(null);
        if (slot < 0)
            SkillContrainer.Add(skill);
        else
            SkillContrainer[slot] = skill;
    }

    public override void ON_Server_UpdateSkill_Rsp(Server_UpdateSkill_Rsp message)
    {
        if (AtHome)
            return;

        // A cooldown of -1 never ends.
        foreach (var skill in message.Skills)
            GameApp.Instance.CdManager.SetCd(skill.Skillid, skill.Skillleftcd == -1 ? -1 : SecondsOf(skill), CdOfSkill);
        ReportSkills();
    }

    public override void ON_Server_LearnSkill_Rsp(Server_LearnSkill_Rsp message)
    {
        if (AtHome)
            return;
        RemoveSkillEffectOrCurrentSkill();
        if (DBManager.Getinstance().GetResskill(message.Skill.Skillid) is not { } skill)
            return;
        skill.SkillTarget = 0;
        skill.SkillTargets = [.. message.Skill.Actionlist];
        AddSkill2Contrainer(skill);
        GameApp.Instance.CdManager.SetCd(skill.ID, skill.StrengthTime, CdOfStrength);
        GameApp.Instance.CdManager.SetCd(skill.ID, SecondsOf(message.Skill), CdOfSkill);
        ReportSkills();
    }

    public override void ON_Server_ForgetSkill_Rsp(Server_ForgetSkill_Rsp message)
    {
        if (AtHome || GetSkillFromContrainer(message.Skillid) is not { } skill)
            return;
        (skill.SkillTargets, skill.SkillTarget) = (null, 0);
        SkillContrainer[SkillContrainer.IndexOf(skill)] = null;
        if (skill == CurrentSkill)
            RemoveSkillEffectOrCurrentSkill();
        ReportSkills();
    }

    /// <summary>Enables or disables skills that need a locked target.</summary>
    /// <param name="force">Report them even if nothing has changed.</param>
    public void CheckPrecondition(bool force)
    {
        bool hasTarget = GameApp.Instance.InteractionManager.Locked is { Alive: true };
        foreach (var skill in SkillContrainer)
        {
            if (skill is not { PreCondition: OnlyWithLock } || (!force && hasTarget == (skill.SkillTarget != 0)))
                continue;
            skill.SkillTarget = hasTarget ? 1 : 0;
            (hasTarget ? GameEvents.SetSkillButtonEnable : GameEvents.SetSkillButtonDisable).Raise(skill.ID);
        }
    }

    /// <summary>Tells the player why a skill can't be used.</summary>
    public void OnCD_Click(GEvent e)
    {
        const int Soul = 4;
        const int Weapon = 2;
        const int Enemy = 8;
        if (e.Data is not Resskill skill)
            return;
        var bags = GameApp.Instance.GameData.Self.BagData;
        if ((skill.CDCheck & Soul) != 0 && bags.FindItemNum("fenrax_soul") < 1)
            ShowTalk_ntf(NeedsSoul);
        else if ((skill.CDCheck & Weapon) != 0 && bags.GetCurrentWeapon() is { } weapon && weapon.UseLeft < skill.Spelldurability)
            ShowTalk_ntf(WeaponWornOut);
        else if ((skill.CDCheck & Enemy) == 0
            || GameApp.Instance.InteractionManager.Find(InteractionManager.AttackButton) is { Btn.Enabled: true })
            ShowTalk_ntf(OnCooldown);
        else
            ShowTalk_ntf(NeedsEnemy);
    }

    /// <summary>The remaining cooldown; 0 once it has ended.</summary>
    static float SecondsOf(Skill_Info skill) => Math.Max(skill.Skillleftcd, 0) / 1000f;

    /// <summary>Updates the skill buttons, unless the server controls the player's unit.</summary>
    void ReportSkills()
    {
        if (!InControl())
            GameEvents.LevelMsg_SkillChanged.Raise();
    }
}
