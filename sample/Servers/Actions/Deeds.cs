using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>
/// Players ask to do something. What comes of it is up to those who have registered with <see cref="On"/>. Here is what all
/// deeds have in common: one can do only what a thing offers, from nearby and with the right tool, and it takes its time.
/// </summary>
public sealed class Deeds : RoomSystem
{
    /// <summary>From the player's feet to the edge of a thing. The client comes nearer than that.</summary>
    const float Arm = 2.5f;

    const int Done = 0;
    const int Refused = 1;

    const int Held = 1;
    const int LetGo = 2;

    static readonly Dictionary<Com_Actions, DeedKind> kinds = Json.Table<Dictionary<Com_Actions, DeedKind>>("deeds");

    /// <summary>These take something out of the bag: that brings them, and a tap on who is there doesn't mean them.</summary>
    static readonly Com_Actions[] withThings = [Com_Actions.Fertilize, Com_Actions.Givealltoplayer];

    readonly Room room;
    readonly Belongings belongings;
    readonly Dictionary<Com_Actions, Deed> onThings = [];
    readonly Dictionary<Com_Actions, Func<Player, Client_Play_Action_Req, bool>> others = [];

    /// <summary>Who is at what.</summary>
    readonly Dictionary<Player, Work> busy = [];

    public Deeds(Room room, Belongings belongings)
    {
        (this.room, this.belongings) = (room, belongings);
        room.On(ClientMessageID.ClientPlayActionReq, Client_Play_Action_Req.Parser, Begin);
    }

    /// <summary>Says what comes of an action on something in the room: of each stroke, when the action has any.</summary>
    /// <param name="act">Answers whether anything did.</param>
    /// <param name="begins">Told of each stroke, and of the seconds that it takes.</param>
    public void On(
        Com_Actions action, Func<Player, Entity, Client_Play_Action_Req, bool> act, Action<Player, Entity, double>? begins = null) =>
        onThings.Add(action, new Deed(act, begins));

    /// <summary>Says what comes of an action on nothing in the room, as eating or dropping what one has.</summary>
    /// <param name="act">Answers whether anything did.</param>
    public void On(Com_Actions action, Func<Player, Client_Play_Action_Req, bool> act) => others.Add(action, act);

    /// <summary>What players can do with bare hands. Tools bring more.</summary>
    public override void Describe(Player player, Common_Creature figure) =>
        figure.Actions.Add(onThings.Keys.Except(withThings).Where(action => kinds.GetValueOrDefault(action)?.Tool != true));

    public override void Leave(Player player) => busy.Remove(player);

    public override void Tick(double seconds)
    {
        room.ForEach(busy.ToArray(), one =>
        {
            var (player, work) = one;
            if (player.Walk.Speed > 0 && player.Walk.Since > work.Since)
                End(player, work);
            else
                GoOn(player, work);
        });
    }

    public bool IsBusy(Player player) => busy.ContainsKey(player);

    void Begin(Player player, Client_Play_Action_Req request)
    {
        var action = request.ActionType;
        if (request.ActionState == LetGo)
        {
            if (busy.TryGetValue(player, out var held))
                held.GoesOn = false;
            return;
        }
        if (request.TargetObjId == 0 || !onThings.ContainsKey(action))
        {
            Answer(player, request, !player.IsGhost && others.TryGetValue(action, out var act) && act(player, request));
            return;
        }
        var entity = room.Find((uint)request.TargetObjId);
        if (entity == null || !CanDo(player, entity, action))
        {
            Answer(player, request, done: false);
            return;
        }
        if (!kinds.TryGetValue(action, out var kind))
        {
            Answer(player, request, onThings[action].Act(player, entity, request));
            return;
        }
        Answer(player, request, done: true);
        var work = new Work(entity, request, kind, room.Now);
        if (!busy.TryGetValue(player, out var before))
            Begin(player, work);
        else if (before.Request.ActionType == action && before.Thing == entity)
            before.GoesOn = true;
        else
            (before.GoesOn, before.Next) = (false, work);
    }

    void Begin(Player player, Work work)
    {
        busy[player] = work;
        player.Send(ServerMessageID.ServerActionState, new Server_Action_State
        {
            Actiontype = (int)work.Request.ActionType, Targetid = work.Request.TargetObjId,
        });
        player.Broadcast(ServerMessageID.ServerActionStart, new Server_Action_Start
        {
            ActionType = work.Kind.Type, ActionObjId = player.Id, ActionTargetId = work.Thing.Id,
        });
        player.PlayAnimation(work.Kind.Animation);
        onThings[work.Request.ActionType].Begins?.Invoke(player, work.Thing, work.Kind.Seconds);
    }

    void GoOn(Player player, Work work)
    {
        double age = room.Now - work.Since;
        bool can = CanGoOn(player, work);
        if (!work.Struck && age >= work.Kind.Strike)
        {
            work.Struck = true;
            if (can)
                player.SetAnimationState(work.Request.ActionType.ToString().ToLowerInvariant()); // So it is heard.
            if (!can || !onThings[work.Request.ActionType].Act(player, work.Thing, work.Request))
                work.GoesOn = false;

            // So early the next request comes in time for the next stroke.
            if (!work.GoesOn)
                player.Send(ServerMessageID.ServerActionState, new Server_Action_State());
        }
        if (age < work.Kind.Seconds)
            return;
        if (work.GoesOn && can)
        {
            Begin(player, work.Again(room.Now));
            return;
        }
        End(player, work);
        if (work.Next is { } next && CanGoOn(player, next))
            Begin(player, next.Again(room.Now));
    }

    /// <summary>Whatever was worked to pieces is no longer there.</summary>
    bool CanGoOn(Player player, Work work) =>
        room.Find(work.Thing.Id) == work.Thing && CanDo(player, work.Thing, work.Request.ActionType);

    void End(Player player, Work work)
    {
        busy.Remove(player);
        player.Broadcast(ServerMessageID.ServerActionStop, new Server_Action_Stop
        {
            ActionType = work.Kind.Type, ActionObjId = player.Id,
        });
        if (!work.Struck || work.GoesOn)
            player.Send(ServerMessageID.ServerActionState, new Server_Action_State());
    }

    void Answer(Player player, Client_Play_Action_Req request, bool done) => player.Send(
        ServerMessageID.ServerPlayActionRsp,
        new Server_Play_Action_Rsp { Errorcode = done ? Done : Refused, ActionType = request.ActionType, ObjId = request.TargetObjId });

    /// <summary>Whether the thing offers it to the player now, and he is near enough and has the tool.</summary>
    public bool CanDo(Player player, Entity entity, Com_Actions action)
    {
        var tool = belongings.Worn(player, EquipSlot.Weapon)?.Good;
        double now = room.Now;
        return !player.IsGhost && onThings.ContainsKey(action) && entity.ActionsFor(player).Contains(action)
            && (kinds.GetValueOrDefault(action)?.Tool != true || tool?.Does.Contains(action) == true)
            && Vector2.Distance(player.PositionAt(now), entity.PositionAt(now)) <= Arm + entity.Radius
                + (action == Com_Actions.Attack ? tool?.Reach ?? 0 : 0);
    }

    sealed record Deed(Func<Player, Entity, Client_Play_Action_Req, bool> Act, Action<Player, Entity, double>? Begins);

    /// <summary>One stroke.</summary>
    sealed class Work(Entity entity, Client_Play_Action_Req request, DeedKind kind, double since)
    {
        public Entity Thing => entity;

        public Client_Play_Action_Req Request => request;

        public DeedKind Kind => kind;

        public double Since => since;

        public bool Struck { get; set; }

        /// <summary>Another stroke follows.</summary>
        public bool GoesOn { get; set; } = kind.Lasts || request.ActionState == Held;

        /// <summary>What the player wants to do after this stroke.</summary>
        public Work? Next { get; set; }

        public Work Again(double now) => new(entity, request, kind, now);
    }
}
