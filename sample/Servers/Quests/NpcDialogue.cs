/*
 * Runs conversations between players and NPCs, from the first click to the change of a quest. Talk
 * picks what the NPC has to say, SendDialogue stores it as the player's current dialogue and sends
 * it, and EndTalk compares the client's report with the stored one before it accepts or finishes
 * the quest. Favours skip that wait: RequestFavour and CompleteFavour change the quest at once and
 * play a dialogue afterwards. Apart from this, quest and room events make the class show hidden
 * quest targets and mark NPCs with favours.
 */
using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>
/// Players talk with NPCs to get quests and hand them in. The client plays the dialogue. The quest changes when the client reports the
/// end of the dialogue.
/// </summary>
sealed class NpcDialogue(Room room, Creatures creatures, PlayerActions actions, Quests quests, DayAndWeather time) : RoomSystem
{
    /// <summary>How close players must be to talk.</summary>
    const float TalkDistance = 8;

    /// <summary>How many seconds an NPC waits for the end of a dialogue.</summary>
    const double MaxTalkTime = 60;

    // The client's codes for types of dialogues.
    const int HandIn = 3;
    const int Offer = 4;
    const int Reminder = 5;
    const int Chat = 7;

    /// <summary>The current dialogue of each player.</summary>
    readonly Dictionary<Player, Server_Click_Npc_Rsp> dialogues = [];

    public override void Start()
    {
        quests.Accepted += ShowQuestTargets;
        quests.Finished += ShowFavours;
        room.Shown += ShowFavour;
        actions.On(Com_Actions.Npcaction, (player, entity, _) => Talk(player, entity));
        room.On(ClientMessageID.ClientClickEntryReq, Client_Click_Entry_Req.Parser, EndTalk);
        room.On(ClientMessageID.ClientGetIntimacyTaskReq, Client_Get_Intimacy_Task_Req.Parser, (player, request) =>
            RequestFavour(player, request.NpcId));
        room.On(ClientMessageID.ClientSubmitIntimacyTaskReq, Client_Submit_Intimacy_Task_Req.Parser, (player, request) =>
            CompleteFavour(player, request.NpcId, (int)request.TaskId));
    }

    public override void Enter(Player player)
    {
        foreach (var quest in Quests.ActiveQuests(player))
            ShowQuestTargets(player, quest);
        ShowFavours(player);
    }

    public override void Leave(Player player) => dialogues.Remove(player);

    /// <summary>
    /// Picks the first that applies: a finished quest to hand in, a quest that leads here, a new
    /// offer, a reminder, a trade, a random chat. Returns false when the entity is no listed NPC or
    /// is too far away.
    /// </summary>
    bool Talk(Player player, Entity entity)
    {
        if (entity is not Creature { Kind: var kind } npc || !Npc.All.TryGetValue(kind.Prefab, out var info) || !IsNear(player, entity))
            return false;
        // Chat with id 0 is the default; a quest that leads here keeps it, so that EndTalk only
        // counts the talk.
        var response = new Server_Click_Npc_Rsp { Type = Chat };
        if (Quests.ReadyToHandIn(player, kind.Prefab) is { } done)
        {
            Quests.EndTimeLimit(player, done);
            (response.Type, response.Id, response.DialogId) = (HandIn, done.Id, done.Thanks);
        }
        else if (Quests.LeadingTo(player, kind.Prefab) is { } active)
            response.DialogId = active.Says.GetValueOrDefault(kind.Prefab, active.Thanks);
        else if (Quests.OfferedBy(player, kind.Prefab, isDay: time.Phase == day_night_type.Day) is { } offered)
            (response.Type, response.Id, response.DialogId) = (Offer, offered.Id, offered.Asks);
        else if (Quests.InProgressFor(player, kind.Prefab) is { } inProgress)
            (response.Type, response.Id, response.DialogId) = (Reminder, inProgress.Id, inProgress.Asks);
        else if (quests.TradedBy(player, kind.Prefab) is { } trade)
            (response.Type, response.Id, response.DialogId) = (Offer, trade.Id, trade.Asks);
        else if (info.Chats.Length > 0)
            response.DialogId = info.Chats[Random.Shared.Next(info.Chats.Length)];
        SendDialogue(player, npc, response);
        return true;
    }

    void SendDialogue(Player player, Creature npc, Server_Click_Npc_Rsp response)
    {
        response.NpcObjId = (int)npc.Id;
        // Each player has one dialogue at most: a new one replaces one that wasn't ended.
        dialogues[player] = response;
        npc.LookAt(room.Now, player.PositionAt(room.Now), MaxTalkTime);
        player.Send(ServerMessageID.ServerClickNpcRsp, response);
    }

    /// <summary>Favours are requested in the client's window, not in a dialogue.</summary>
    void RequestFavour(Player player, int npcId)
    {
        var npc = FindNear(player, npcId);
        var favour = npc == null ? null : Quests.OfferedBy(player, npc.Kind.Prefab, isFavour: true);
        // The client gets an answer either way; task 0 means that there is no favour or the NPC
        // isn't near.
        player.Send(ServerMessageID.ServerGetIntimacyTaskRsp, new Server_Get_Intimacy_Task_Rsp
        {
            TaskId = (uint)(favour?.Id ?? 0), NpcId = (uint)npcId,
        });
        if (favour == null)
            return;
        // Accepted at once, so the dialogue goes out as a Reminder, which EndTalk doesn't accept
        // again.
        quests.Accept(player, favour);
        SendDialogue(player, npc!, new Server_Click_Npc_Rsp { Type = Reminder, Id = favour.Id, DialogId = favour.Asks });
    }

    void CompleteFavour(Player player, int npcId, int task)
    {
        if (FindNear(player, npcId) is not { } npc || Quests.ReadyToHandIn(player, npc.Kind.Prefab, isFavour: true) is not { } favour
            || favour.Id != task)
            return;
        quests.Finish(player, favour);
        SendDialogue(player, npc, new Server_Click_Npc_Rsp { Type = Chat, DialogId = favour.Thanks });
    }

    Creature? FindNear(Player player, int npcId) =>
        Npcs.FirstOrDefault(npc => Npc.All[npc.Kind.Prefab].Number == npcId && IsNear(player, npc));

    void EndTalk(Player player, Client_Click_Entry_Req request)
    {
        // Removed before the checks, so each dialogue can be ended once, and a wrong report uses
        // it up too. If type 4 with id 12 is stored, a report of type 3 with id 12 drops the
        // dialogue and changes no quest.
        if (!dialogues.Remove(player, out var dialogue)
            || (dialogue.NpcObjId, dialogue.Type, dialogue.Id) != (request.NpcObjId, request.Type, request.Id)
            || room.Find((uint)dialogue.NpcObjId) is not Creature npc || !IsNear(player, npc))
            return;
        npc.LookAt(room.Now, player.PositionAt(room.Now), seconds: 2);
        if (dialogue.Type == HandIn)
            quests.Finish(player, Quest.All[dialogue.Id]);
        else if (dialogue.Type == Offer)
            quests.Accept(player, Quest.All[dialogue.Id]);
        // Comes after Accept, so that a quest accepted just now is active when this talk is
        // counted.
        quests.AddProgress(player, npc.Kind.Prefab, 1);
    }

    /// <summary>
    /// The filter lets callers index Npc.All by prefab without a check.
    /// </summary>
    IEnumerable<Creature> Npcs => creatures.All.Where(static creature => Npc.All.ContainsKey(creature.Kind.Prefab));

    /// <summary>Shows the NPCs of a quest on the map.</summary>
    void ShowQuestTargets(Player player, Quest quest)
    {
        foreach (var npc in Npcs.Where(npc => Npc.All[npc.Kind.Prefab].IsHidden && quest.Needs(npc.Kind.Prefab)))
        {
            player.Send(ServerMessageID.ServerTaskCreateNpcNtf, new Server_TaskCreateNpc_Ntf
            {
                List = { new TaskCreateNpc { Name = npc.Kind.Prefab, X = (int)npc.Home.X, Z = (int)npc.Home.Y } },
            });
        }
    }

    void ShowFavours(Player player)
    {
        // Only NPCs that have the player among their viewers; the others get their mark through
        // room.Shown.
        foreach (var npc in Npcs.Where(npc => npc.Viewers.Contains(player)))
            ShowFavour(player, npc);
    }

    /// <summary>Marks an NPC for whom the player can do a favour. Clients forget this when the NPC is out of view.</summary>
    static void ShowFavour(Player player, Entity entity)
    {
        if (entity is not Creature { Kind.Prefab: var prefab } || !Npc.All.TryGetValue(prefab, out var npc))
            return;
        // A favour under way counts as well as one on offer, so accepting it doesn't take away the
        // mark.
        if (Quests.OfferedBy(player, prefab, isFavour: true) != null
            || Quests.ActiveQuests(player).Any(quest => quest.IsFavour && quest.By == prefab))
            player.Send(ServerMessageID.ServerIntimacyTaskNtf, new Server_Intimacy_Task_Ntf
            {
                ObjectId = entity.Id, TaskConfigId = npc.Favours,
            });
    }

    /// <summary>
    /// Measured at the room's current time, and 8 itself still counts: offsets of 6 and 5 give
    /// about 7.8 and are near, 6 and 6 give about 8.5 and are not.
    /// </summary>
    bool IsNear(Player player, Entity entity) => Vector2.Distance(player.PositionAt(room.Now), entity.PositionAt(room.Now)) <= TalkDistance;
}
