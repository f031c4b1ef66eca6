using System.Collections.Concurrent;
using Google.Protobuf;
using Tovrin;

namespace Game.Tests;

/// <summary>The messages between client and servers on the way into a room, in order.</summary>
sealed class MessageLog
{
    /// <summary>Messages that aren't logged, because they only describe the room and its player.</summary>
    static readonly HashSet<ServerMessageID> ignored =
    [
        ServerMessageID.ServerAllBagNtf, ServerMessageID.ServerMiniMapIconCover, ServerMessageID.ServerAllFinishTaskNtf,
        ServerMessageID.ServerTaskScheduleNtf, ServerMessageID.ServerSettingNtf, ServerMessageID.ServerChatServiceInfo,
        ServerMessageID.ServerChatTokenRsp, ServerMessageID.ServerWorldChannel, ServerMessageID.ServerChannelInfo,
        ServerMessageID.ServerSyncInstanceTeam, ServerMessageID.ServerNotifyAllAchieve, ServerMessageID.ServerInstanceTeamInstanceInfoNtf,
        ServerMessageID.ServerAvatarBoxInfosNtf, ServerMessageID.ServerStateNtf, ServerMessageID.ServerInstanceUnlockTipmsgNtf,
    ];

    readonly ConcurrentQueue<string> entries = [];
    readonly ConcurrentQueue<(ClientMessageID Id, ByteString Body)> requests = [];

    public MessageLog(TestWorld world)
    {
        world.Servers.Login.Watcher = entries.Enqueue;
        foreach (var server in world.MessageServers)
        {
            server.Watcher = (id, body) =>
            {
                // Settings and stories aren't part of the way into the room.
                if (id is not (ClientMessageID.ClientSettingUpdate or ClientMessageID.ClientStoryReq
                    or ClientMessageID.ClientChangeChannelReq) && !IsSocial((int)id))
                    entries.Enqueue($"{id}");
                requests.Enqueue((id, body));
            };
        }
        GameApp.Instance.ConnectManager.OnDealProtocolEvent = (message, _) =>
        {
            var id = (ServerMessageID)message.protoId;
            if (!ignored.Contains(id) && !IsSocial((int)id))
                entries.Enqueue($"{id}");
        };
    }

    public int Count => entries.Count;

    /// <summary>Ids of messages about friends, guilds, mail and leaderboards.</summary>
    static bool IsSocial(int id) => id is >= 3100 and < 7200;

    /// <summary>The requests of one type since the last <see cref="Clear"/>.</summary>
    public T[] Requests<T>(ClientMessageID id, MessageParser<T> parser) where T : IMessage<T> =>
        [.. requests.Where(request => request.Id == id).Select(request => parser.ParseFrom(request.Body))];

    public void Clear()
    {
        entries.Clear();
        requests.Clear();
    }

    /// <summary>Compares the messages since the last call, and clears them.</summary>
    public void AssertLogged(string expected, bool inOrder = true)
    {
        string[] steps = expected.Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries);
        if (inOrder)
            Assert.Equal(steps, entries);
        else
            Assert.Equal(steps.Order(), entries.Order());
        Clear();
    }
}
