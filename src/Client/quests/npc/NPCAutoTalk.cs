using System.Globalization;
using Engine;

namespace Game;

/// <summary>
/// Lets an NPC say a random text in each frame in which a condition holds. So the condition should hold only every few seconds, like
/// those for reminders. The entry "1,3,2001:wave,30020101,30020102" consists of a condition, an animation and the ids of the texts.
/// </summary>
public sealed class NPCAutoTalk
{
    const float SecondsShown = 3;

    readonly NPCComponent parent;
    readonly ConditionBase condition;
    readonly string anim;
    readonly int[] talkIdLst;

    NPCAutoTalk(NPCComponent parent, string condition, string anim, int[] talkIdLst) =>
        (this.parent, this.condition, this.anim, this.talkIdLst) =
        (parent, ConditionFactory.FactoryCondition(condition), anim, talkIdLst);

    /// <returns>Null if the entry is invalid.</returns>
    public static NPCAutoTalk? Create(NPCComponent parent, string entry)
    {
        if (entry.Split(':') is not [var condition, var talk] || talk.Split(',') is not [var anim, _, ..] pieces)
            return null;
        int[] texts =
        [
            .. pieces.Skip(1).Select(static piece => int.TryParse(piece, CultureInfo.InvariantCulture, out int text) ? text : 0)
                .Where(static text => text != 0),
        ];
        return new NPCAutoTalk(parent, condition, anim, texts);
    }

    public void Update()
    {
        if (!condition.CheckCondition() || parent.talkState || talkIdLst.Length == 0)
            return;
        string text = LanguageManager.Instance.GetText(talkIdLst[Dice.Range(0, talkIdLst.Length)]);
        GameEvents.MainWnd_AddOneTalkWithPare.Raise(new TalkInfo((int)parent.npcObjId, text, SecondsShown));
        if (parent.UnitBase is not { Alive: true } unit)
            return;
        unit.ON_Server_AnimState_Play(new() { Animname = anim });
        unit.ON_Server_AnimState_Play(new() { Animname = "idle_loop", Isloop = true, Ispush = true });
    }

    public void Destroy() => condition.Destroy();
}
