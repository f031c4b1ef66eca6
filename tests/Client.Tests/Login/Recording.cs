using System.Collections.Concurrent;
using Tovrin;

namespace Game.Tests;

/// <summary>What client and servers say to each other, in order: requests by their names, answers by theirs.</summary>
sealed class Recording
{
    readonly ConcurrentQueue<string> said = [];

    public Recording(TestWorld world)
    {
        world.Servers.Login.Watcher = said.Enqueue;
        foreach (var server in world.Lines)
            server.Watcher = id => said.Enqueue($"{id}");
        GameApp.Instance.ConnectManager.OnDealProtocolEvent = (message, _) =>
        {
            // What a player finds in his room is no part of the way there.
            if ((ServerMessageID)message.protoId is var id and not ServerMessageID.ServerAllBagNtf)
                said.Enqueue($"{id}");
        };
    }

    public int Count => said.Count;

    public void Clear() => said.Clear();

    /// <summary>Compares what was said since the last look.</summary>
    public void AssertSaid(string expected, bool inOrder = true)
    {
        string[] steps = expected.Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries);
        if (inOrder)
            Assert.Equal(steps, said);
        else
            Assert.Equal(steps.Order(), said.Order());
        said.Clear();
    }
}
