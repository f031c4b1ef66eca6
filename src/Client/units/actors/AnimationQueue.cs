using System.Collections.ObjectModel;

namespace Game;

/// <summary>The animations that a unit plays one after the other. The first one is playing. Removed ones return to their pool.</summary>
[ForScripts]
public sealed class AnimationQueue : Collection<AnimState_Play>
{
    /// <param name="speed">In hundredths; 0 is the normal speed.</param>
    public void Add(string name, bool loop, int percent = 0, int speed = 0, uint objId = 0, string build = "", string bank = "")
    {
        var play = ObjectPool<AnimState_Play>.New();
        (play.Animname, play.Isloop, play.Percent, play.Speed) = (name, loop, percent, speed / 100f);
        (play.ObjId, play.Build, play.Bank) = (objId, build, bank);
        Add(play);
    }

    protected override void RemoveItem(int index)
    {
        ObjectPool<AnimState_Play>.Delete(this[index]);
        base.RemoveItem(index);
    }

    protected override void ClearItems()
    {
        foreach (var play in this)
            ObjectPool<AnimState_Play>.Delete(play);
        base.ClearItems();
    }
}
