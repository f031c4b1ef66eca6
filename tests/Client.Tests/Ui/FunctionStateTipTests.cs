/*
 * Checks when a feature's tip appears, what keeps it, and where it stands in the list. The tests
 * put rows into the feature table with AddFeature after Headless.Start, add tips through the
 * shared manager, and read the outcome from FunctionTipLst and the raised messages.
 */
using PallixResource;

namespace Game.Tests;

public sealed class FunctionStateTipTests
{
    const int Friends = 516;
    const int Unknown = 7;
    const int Locked = 8;

    static FunctionStateTipManager Tips => FunctionStateTipManager.Instance;

    [Fact]
    public void Tip_StaysWhileItsCauseExists() => FreshClient.Run(static () =>
    {
        Headless.Start();
        // Drops the messages of the start, so that the exact list below holds just those of the
        // tips.
        Headless.Events.Clear();
        // Tips about unknown and locked features are ignored.
        Tips.AddFunctionTip(Unknown, value: 1);
        AddFeature(Locked, unlockId: 1);
        Tips.AddFunctionTip(Locked, value: 1);
        Tips.AddFunctionTip(Friends, value: 1);
        Tips.AddFunctionTip(Friends, value: 1);
        Tips.AddFunctionTip(Friends, value: 2);
        Assert.Equal(
            [GameMessage.LevelMsg_FunctionStateTipNum, GameMessage.LevelMsg_FunctionStateTipReddotMsg,
                GameMessage.LevelMsg_FunctionStateTipReddotMsg],
            Headless.Events);
        // The calls for the same feature share one tip, which ends with the last value.
        Assert.Equal(2, Assert.Single(Tips.FunctionTipLst).Value);

        // A unit is now the cause, so the tip can't be removed before the unit is.
        Tips.AddResUnitPos(Friends, 1001);
        Tips.RemoveFunctionTip(Friends);
        Assert.Equal((1001u, 0u), (Tips.GetResUnitObjId(Friends), Tips.GetResUnitObjId(Unknown)));
        Assert.Single(Tips.FunctionTipLst);
        // Removing the unit also removes the tip; no second RemoveFunctionTip is needed.
        Tips.RemoveResUnitPos(1001);
        Assert.Empty(Tips.FunctionTipLst);
    });

    [Fact]
    public void MostImportantTip_ComesFirst() => FreshClient.Run(static () =>
    {
        Headless.Start();
        int[] priorities = [5, 2, 5, 1];
        for (int id = 0; id < priorities.Length; id++)
        {
            AddFeature(id, priority: priorities[id]);
            Tips.AddFunctionTip(id, value: 0);
        }
        // Lower numbers come first: 1 (id 3), then 2 (id 1). Ids 0 and 2 share 5 and keep the
        // order in which they were added.
        Assert.Equal([3, 1, 0, 2], Tips.FunctionTipLst.Select(tip => tip.Id));
    });

    static void AddFeature(int id, int priority = 0, int unlockId = 0) => DBManager.Getinstance().GetResallfunctionList().dictTable[(long)id] =
        new Resallfunction { Id = id, Switch = 1, Priority = priority, Unlockid = unlockId };
}
