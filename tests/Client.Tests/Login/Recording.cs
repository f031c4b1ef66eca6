using System.Collections.Concurrent;
using Google.Protobuf;
using Tovrin;

namespace Game.Tests;

/// <summary>What client and servers say to each other, in order: requests by their names, answers by theirs.</summary>
sealed class Recording
{
    /// <summary>What a player finds in his room is no part of the way there, nor is the question whether he hears.</summary>
    static readonly HashSet<ServerMessageID> found =
    [
        ServerMessageID.ServerAllBagNtf, ServerMessageID.ServerMiniMapIconCover, ServerMessageID.ServerAllFinishTaskNtf,
        ServerMessageID.ServerTaskScheduleNtf, ServerMessageID.ServerSettingNtf, ServerMessageID.ServerChatServiceInfo,
        ServerMessageID.ServerChatTokenRsp, ServerMessageID.ServerWorldChannel, ServerMessageID.ServerChannelInfo,
        ServerMessageID.ServerSyncInstanceTeam, ServerMessageID.ServerNotifyAllAchieve, ServerMessageID.ServerInstanceTeamInstanceInfoNtf,
        ServerMessageID.ServerAvatarBoxInfosNtf, ServerMessageID.ServerStateNtf, ServerMessageID.ServerInstanceUnlockTipmsgNtf,
    ];

    readonly ConcurrentQueue<string> said = [];
    readonly ConcurrentQueue<(ClientMessageID Id, ByteString Body)> asked = [];

    public Recording(TestWorld world)
    {
        world.Servers.Login.Watcher = said.Enqueue;
        foreach (var server in world.Lines)
        {
            server.Watcher = (id, body) =>
            {
                // Nor is what the client keeps with the server, or says of what it shows there.
                if (id is not (ClientMessageID.ClientSettingUpdate or ClientMessageID.ClientStoryReq
                    or ClientMessageID.ClientChangeChannelReq) && !IsAboutOthers((int)id))
                    said.Enqueue($"{id}");
                asked.Enqueue((id, body));
            };
        }
        GameApp.Instance.ConnectManager.OnDealProtocolEvent = (message, _) =>
        {
            var id = (ServerMessageID)message.protoId;
            if (!found.Contains(id) && !IsAboutOthers((int)id))
                said.Enqueue($"{id}");
        };
    }

    public int Count => said.Count;

    /// <summary>Friends, guild, letters and ranks have their own numbers.</summary>
    static bool IsAboutOthers(int id) => id is >= 3100 and < 7200;

    /// <summary>The requests of one kind that the client has sent since the last look.</summary>
    public T[] Asked<T>(ClientMessageID id, MessageParser<T> parser) where T : IMessage<T> =>
        [.. asked.Where(request => request.Id == id).Select(request => parser.ParseFrom(request.Body))];

    public void Clear()
    {
        said.Clear();
        asked.Clear();
    }

    /// <summary>Compares what was said since the last look.</summary>
    public void AssertSaid(string expected, bool inOrder = true)
    {
        string[] steps = expected.Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries);
        if (inOrder)
            Assert.Equal(steps, said);
        else
            Assert.Equal(steps.Order(), said.Order());
        Clear();
    }
}
