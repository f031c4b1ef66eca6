using System.Globalization;
using Engine;

namespace Game;

/// <summary>What one of the people says by himself whenever a condition holds, as "1,3,2001:wave,30020101,30020102".</summary>
public sealed class NPCAutoTalk
{
    const float Seconds = 3;

    readonly NPCComponent parent;
    readonly ConditionBase condition;
    readonly string anim;
    readonly int[] talkIdLst;

    /// <summary>Whose animation it waits for.</summary>
    JAnimRender? heard;

    NPCAutoTalk(NPCComponent parent, string condition, string anim, int[] talkIdLst) =>
        (this.parent, this.condition, this.anim, this.talkIdLst) =
        (parent, ConditionFactory.FactoryCondition(condition), anim, talkIdLst);

    /// <returns>None when the entry isn't one.</returns>
    public static NPCAutoTalk? Create(NPCComponent parent, string entry)
    {
        if (entry.Split(':') is not [var condition, var says] || says.Split(',') is not [var anim, _, ..] pieces)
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
        GameEvents.MainWnd_AddOneTalkWithPare.Raise(new TalkInfo((int)parent.npcObjId, text, Seconds));
        if (parent.UnitBase is not { Alive: true } unit)
            return;
        unit.Skin.DoAction(anim, false, "", "", 0, 1);
        Forget();
        heard = unit.Skin.WexaAnimRender;
        heard?.Complete += OnJAnimComplete;
    }

    public void Destroy()
    {
        Forget();
        condition.Destroy();
    }

    void OnJAnimComplete(bool loop, string animation)
    {
        Forget();
        if (parent.UnitBase is { Alive: true } unit)
            unit.Skin.DoAction("idle_loop", true, "", "", 0, 1);
    }

    void Forget()
    {
        heard?.Complete -= OnJAnimComplete;
        heard = null;
    }
}
