/*
 * Checks that a player is told when others come and go. In both tests the second player exists
 * only inside a using block, whose end disposes them, and the wait after it expects the departure
 * to show.
 */
using Tovrin;

namespace Game.Tests;

public sealed class NearbyPlayersTests
{
    [Fact]
    public void PeopleWindow_ListsThePlayersInTheRoom() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        LuaInstance.luaEnv.Run("people = uiMgr:OpenWindow('PeopleWnd'):Child 'people'");
        using (RemotePlayer.Enter(client.Realm, "Bob"))
            Await("Role of ann, Bob");
        Await("Role of ann");

        // Advances client and server before each look at the list. The joined texts must match
        // exactly, so order counts and an additional player fails.
        static void Await(string names) => Headless.Until(() =>
        {
            Headless.Step(0.1);
            Headless.FrameWithServer(seconds: 0);
            return names.Equals(LuaInstance.luaEnv.Run("""
                local names = {}
                for index = 1, people.ChildCount do names[index] = people:GetChildAt(index - 1).Text end
                return table.concat(names, ', ')
                """)[0]);
        }, names);
    });

    [Fact]
    public void TeamMemberWhoLeavesTheRoom_DisappearsFromTheMap() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm(TestRealm.Ann, TestRealm.Bob, ("teams/all", """[{ "id": "a", "members": [7001, 7002] }]"""));
        var messages = new ReceivedMessages();
        using var ann = RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7001)!, messages);
        // Bob stays until Ann has received a team position, so the disappearing icon awaited
        // afterwards follows from his leaving.
        using (RemotePlayer.Enter(world.Realm, world.Realm.Players.Find(7002)!))
            Headless.PassTimeUntil(() => messages.Has(ServerMessageID.ServerInstanceTeamMemberPositionNtf));
        Headless.PassTimeUntil(() => messages.Has(ServerMessageID.ServerNotifyIconDisappear));
    });
}
