/*
 * Carries talks between players and the people of a room, and moves errands on when a talk has
 * been heard out. A click reaches Talk as an action or as a message of its own; Talk chooses the
 * answer, Say remembers it in talks and sends it, and End takes it out again, checks the client's
 * report against it and then calls Finish or Take on the errands. Favours go through Ask and
 * HandOver, which change the errand first and talk afterwards. The constructor does the wiring,
 * and events of the errands bring new markers to the player's client.
 */
using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>
/// The people of the land talk with players: they hand out errands and take them back. The client plays the talk; what it was
/// about happens when it says that the player has heard it to the end.
/// </summary>
sealed class People : RoomSystem
{
    /// <summary>So far one hears what somebody says.</summary>
    const float Earshot = 8;

    /// <summary>Seconds that somebody stands still for a talk at most.</summary>
    const double Patience = 60;

    // What a talk is about, as clients number it.
    const int Submit = 3;
    const int Publish = 4;
    const int Reminder = 5;
    const int Chat = 7;

    readonly Room room;
    readonly Dwellers inhabitants;
    readonly Errands errands;

    /// <summary>What each player is being told.</summary>
    readonly Dictionary<Player, Server_Click_Npc_Rsp> talks = [];

    public People(Room room, Dwellers inhabitants, Deeds deeds, Errands errands)
    {
        (this.room, this.inhabitants, this.errands) = (room, inhabitants, errands);
        errands.Took += ShowWay;
        errands.Ended += ShowFavours;
        deeds.On(Com_Actions.Npcaction, (player, entity, _) => Talk(player, entity));
        room.On(ClientMessageID.ClientClickNpcReq, Client_Click_Npc_Req.Parser, (player, request) =>
            Talk(player, room.Find((uint)request.NpcObjId)));
        room.On(ClientMessageID.ClientClickEntryReq, Client_Click_Entry_Req.Parser, End);
        room.On(ClientMessageID.ClientGetIntimacyTaskReq, Client_Get_Intimacy_Task_Req.Parser, (player, request) => Ask(player, request.NpcId));
        room.On(ClientMessageID.ClientSubmitIntimacyTaskReq, Client_Submit_Intimacy_Task_Req.Parser, (player, request) =>
            HandOver(player, request.NpcId, (int)request.TaskId));
    }

    public override void Enter(Player player)
    {
        // OpenTo reads the open errands lazily: taking one inside this loop would change the
        // dictionary being walked and throw.
        foreach (var errand in Errands.OpenTo(player))
            ShowWay(player, errand);
        ShowFavours(player);
    }

    public override void Leave(Player player) => talks.Remove(player);

    /// <summary>
    /// The order of the cases matters. An errand ready to hand in comes before any new one, and a
    /// trade that was done before comes after offers and reminders. LeadingTo matches only while
    /// the count for this person is 0, so news that was heard out isn't told again.
    /// </summary>
    bool Talk(Player player, Entity? entity)
    {
        if (entity is not Creature { Kind: var kind } person || !Person.All.TryGetValue(kind.Prefab, out var his) || !Hears(player, entity))
            return false;
        var answer = new Server_Click_Npc_Rsp { Type = Chat };
        if (errands.ReadyFor(player, kind.Prefab) is { } done)
            (answer.Type, answer.Id, answer.DialogId) = (Submit, done.Number, done.Thanks);
        else if (Errands.LeadingTo(player, kind.Prefab) is { } news)
            answer.DialogId = news.Says.GetValueOrDefault(kind.Prefab, news.Thanks);
        else if (Errands.OfferedBy(player, kind.Prefab) is { } offered)
            (answer.Type, answer.Id, answer.DialogId) = (Publish, offered.Number, offered.Asks);
        else if (Errands.AwaitedBy(player, kind.Prefab) is { } awaited)
            (answer.Type, answer.Id, answer.DialogId) = (Reminder, awaited.Number, awaited.Asks);
        else if (errands.TradedBy(player, kind.Prefab) is { } trade)
            (answer.Type, answer.Id, answer.DialogId) = (Publish, trade.Number, trade.Asks);
        else if (his.Chats.Length > 0)
            answer.DialogId = his.Chats[Random.Shared.Next(his.Chats.Length)];
        // Goes out even when no case applied; DialogId then keeps its default of 0, and hearing it
        // out still counts as a visit.
        Say(player, person, answer);
        return true;
    }

    void Say(Player player, Creature person, Server_Click_Npc_Rsp what)
    {
        what.NpcObjId = (int)person.Id;
        talks[player] = what;
        person.Attend(room.Now, player.PositionAt(room.Now), Patience);
        player.Send(ServerMessageID.ServerClickNpcRsp, what);
    }

    /// <summary>A player wants to do somebody a favour.</summary>
    void Ask(Player player, int number)
    {
        var person = Near(player, number);
        var favour = person == null ? null : Errands.OfferedBy(player, person.Kind.Prefab, isFavour: true);
        player.Send(ServerMessageID.ServerGetIntimacyTaskRsp, new Server_Get_Intimacy_Task_Rsp
        {
            TaskId = (uint)(favour?.Number ?? 0), NpcId = (uint)number,
        });
        if (favour == null)
            return;
        // Take comes before the talk, and Reminder makes End leave the errand alone except for
        // counting the visit.
        errands.Take(player, favour);
        Say(player, person!, new Server_Click_Npc_Rsp { Type = Reminder, Id = favour.Number, DialogId = favour.Asks });
    }

    void HandOver(Player player, int number, int task)
    {
        // ReadyFor has checked that the errand is open, done and payable. Finish returns silently
        // when one of these fails, so the thanks below depend on this check.
        if (Near(player, number) is not { } person || errands.ReadyFor(player, person.Kind.Prefab, isFavour: true) is not { } favour
            || favour.Number != task)
            return;
        errands.Finish(player, favour);
        Say(player, person, new Server_Click_Npc_Rsp { Type = Chat, DialogId = favour.Thanks });
    }

    /// <summary>The one of that number, if he hears the player.</summary>
    Creature? Near(Player player, int number) =>
        All.FirstOrDefault(person => Person.All[person.Kind.Prefab].Number == number && Hears(player, person));

    void End(Player player, Client_Click_Entry_Req heard)
    {
        // The talk is gone after the first report, matching or not; a repeat finds nothing to
        // remove and returns.
        if (!talks.Remove(player, out var talk) || (talk.NpcObjId, talk.Type, talk.Id) != (heard.NpcObjId, heard.Type, heard.Id)
            || room.Find((uint)talk.NpcObjId) is not Creature person || !Hears(player, person))
            return;
        person.Attend(room.Now, player.PositionAt(room.Now), seconds: 2);
        // Time has passed since Talk chose: Finish and Take test their conditions again, so an
        // errand that ran out of time during the talk isn't rewarded.
        if (talk.Type == Submit)
            errands.Finish(player, Errand.All[talk.Id]);
        else if (talk.Type == Publish)
            errands.Take(player, Errand.All[talk.Id]);
        // Counts the talk as one visit for each open errand with a step for this person. It
        // follows Take so that an errand begun by this talk gets it too: a step that asks for 1
        // goes from 0 to 1 and is done.
        errands.Did(player, person.Kind.Prefab, 1);
    }

    IEnumerable<Creature> All => inhabitants.All.Where(static one => Person.All.ContainsKey(one.Kind.Prefab));

    /// <summary>To whom an errand leads.</summary>
    void ShowWay(Player player, Errand errand)
    {
        foreach (var person in All.Where(person => Person.All[person.Kind.Prefab].IsHidden && errand.Needs(person.Kind.Prefab)))
        {
            player.Send(ServerMessageID.ServerTaskCreateNpcNtf, new Server_TaskCreateNpc_Ntf
            {
                List = { new TaskCreateNpc { Name = person.Kind.Prefab, X = (int)person.Home.X, Z = (int)person.Home.Y } },
            });
        }
    }

    /// <summary>Who would like the player better for a favour.</summary>
    void ShowFavours(Player player)
    {
        foreach (var person in All)
        {
            string prefab = person.Kind.Prefab;
            // OfferedBy leaves out errands that are open, so the second test keeps the mark for a
            // favour already under way.
            if (Errands.OfferedBy(player, prefab, isFavour: true) != null
                || Errands.OpenTo(player).Any(errand => errand.IsFavour && errand.By == prefab))
                player.Send(ServerMessageID.ServerIntimacyTaskNtf, new Server_Intimacy_Task_Ntf
                {
                    ObjectId = person.Id, TaskConfigId = Person.All[prefab].Number,
                });
        }
    }

    bool Hears(Player player, Entity entity) => Vector2.Distance(player.PositionAt(room.Now), entity.PositionAt(room.Now)) <= Earshot;
}
