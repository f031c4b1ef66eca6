using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>
/// The people of the land talk with players: they hand out errands and take them back. The client plays the talk; what it was
/// about happens when it says that the player has heard it to the end.
/// </summary>
sealed class People : Subject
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
        deeds.On(Com_Actions.Npcaction, (player, thing, _) => Talk(player, thing));
        room.On(ClientMessageID.ClientClickNpcReq, Client_Click_Npc_Req.Parser, (player, request) =>
            Talk(player, room.Find((uint)request.NpcObjId)));
        room.On(ClientMessageID.ClientClickEntryReq, Client_Click_Entry_Req.Parser, End);
    }

    public override void Enter(Player player)
    {
        foreach (var errand in Errands.OpenTo(player))
            ShowWay(player, errand);
    }

    public override void Leave(Player player) => talks.Remove(player);

    bool Talk(Player player, Thing? thing)
    {
        if (thing is not Creature { Kind: var kind } person || !Person.All.TryGetValue(kind.Prefab, out var his) || !Hears(player, thing))
            return false;
        var answer = new Server_Click_Npc_Rsp { NpcObjId = (int)thing.Number, Type = Chat };
        if (errands.ReadyFor(player, kind.Prefab) is { } done)
            (answer.Type, answer.Id, answer.DialogId) = (Submit, done.Number, done.Thanks);
        else if (Errands.LeadingTo(player, kind.Prefab) is { } news)
            answer.DialogId = news.Thanks;
        else if (Errands.OfferedBy(player, kind.Prefab) is { } offered)
            (answer.Type, answer.Id, answer.DialogId) = (Publish, offered.Number, offered.Asks);
        else if (Errands.AwaitedBy(player, kind.Prefab) is { } awaited)
            (answer.Type, answer.Id, answer.DialogId) = (Reminder, awaited.Number, awaited.Asks);
        else if (his.Chats.Length > 0)
            answer.DialogId = his.Chats[Random.Shared.Next(his.Chats.Length)];
        talks[player] = answer;
        person.Attend(room.Now, player.PlaceAt(room.Now), Patience);
        player.Send(ServerMessageID.ServerClickNpcRsp, answer);
        return true;
    }

    void End(Player player, Client_Click_Entry_Req heard)
    {
        if (!talks.Remove(player, out var talk) || (talk.NpcObjId, talk.Type, talk.Id) != (heard.NpcObjId, heard.Type, heard.Id)
            || room.Find((uint)talk.NpcObjId) is not Creature person || !Hears(player, person))
            return;
        person.Attend(room.Now, player.PlaceAt(room.Now), seconds: 2);
        if (talk.Type == Submit)
            errands.Finish(player, Errand.All[talk.Id]);
        else if (talk.Type == Publish)
            errands.Take(player, Errand.All[talk.Id]);
        errands.Did(player, person.Kind.Prefab, 1);
    }

    IEnumerable<Creature> All => inhabitants.All.Where(static one => Person.All.ContainsKey(one.Kind.Prefab));

    /// <summary>To whom an errand leads, and who would like the player better for it.</summary>
    void ShowWay(Player player, Errand errand)
    {
        foreach (var person in All.Where(person => errand.Needs(person.Kind.Prefab)))
        {
            string prefab = person.Kind.Prefab;
            if (Person.All[prefab].IsHidden)
                player.Send(ServerMessageID.ServerTaskCreateNpcNtf, new Server_TaskCreateNpc_Ntf
                {
                    List = { new TaskCreateNpc { Name = prefab, X = (int)person.Home.X, Z = (int)person.Home.Y } },
                });
            if (errand.IsFavour)
                player.Send(ServerMessageID.ServerIntimacyTaskNtf, new Server_Intimacy_Task_Ntf
                {
                    ObjectId = person.Number, TaskConfigId = Person.All[prefab].Number,
                });
        }
    }

    bool Hears(Player player, Thing thing) => Vector2.Distance(player.PlaceAt(room.Now), thing.PlaceAt(room.Now)) <= Earshot;
}
