using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>
/// Handles the actions that players request. Systems register what an action does with <see cref="On"/>. Here are the rules for all of
/// them: the target must offer the action and be near enough, the player must hold the right tool, and the action takes time.
/// </summary>
public sealed class PlayerActions : RoomSystem
{
    /// <summary>From the player's position to the edge of the target. Clients come nearer than that.</summary>
    const float Reach = 2.5f;

    // The states of the button.
    const int Held = 1;
    const int Released = 2;

    static readonly Dictionary<Com_Actions, ActionKind> kinds = Json.Table<Dictionary<Com_Actions, ActionKind>>("actions");

    /// <summary>Actions that use an item on somebody or something. They start in the bag, not with a click on the target.</summary>
    static readonly Com_Actions[] actionsWithItems = [Com_Actions.Fertilize, Com_Actions.Givealltoplayer];

    readonly Room room;
    readonly Inventory inventory;
    readonly Dictionary<Com_Actions, Handler> entityActions = [];
    readonly Dictionary<Com_Actions, Func<Player, Client_Play_Action_Req, bool>> otherActions = [];

    /// <summary>What each player is doing.</summary>
    readonly Dictionary<Player, Work> currentActions = [];

    public PlayerActions(Room room, Inventory inventory)
    {
        (this.room, this.inventory) = (room, inventory);
        room.On(ClientMessageID.ClientPlayActionReq, Client_Play_Action_Req.Parser, Start);
    }

    /// <summary>Registers an action on an entity. If the action consists of strokes, <paramref name="act"/> is called for each.</summary>
    /// <param name="act">Returns whether anything happened.</param>
    /// <param name="onStart">Called at the start of each stroke, with its duration.</param>
    public void On(
        Com_Actions action, Func<Player, Entity, Client_Play_Action_Req, bool> act, Action<Player, Entity, double>? onStart = null) =>
        entityActions.Add(action, new Handler(act, onStart));

    /// <summary>Registers an action without a target, such as eating or dropping an item.</summary>
    /// <param name="act">Returns whether anything happened.</param>
    public void On(Com_Actions action, Func<Player, Client_Play_Action_Req, bool> act) => otherActions.Add(action, act);

    /// <summary>Lists what players can do without a tool. Clients add what the tool in hand can do.</summary>
    public override void Describe(Player player, Common_Creature figure) =>
        figure.Actions.Add(entityActions.Keys.Except(actionsWithItems).Where(action => kinds.GetValueOrDefault(action)?.Tool != true));

    public override void Leave(Player player) => currentActions.Remove(player);

    public override void Tick(double seconds)
    {
        room.ForEach(currentActions.ToArray(), entry =>
        {
            var (player, work) = entry;
            if (player.Walk.Speed > 0 && player.Walk.Since > work.Since)
                Stop(player, work);
            else
                Continue(player, work);
        });
    }

    public bool IsBusy(Player player) => currentActions.ContainsKey(player);

    void Start(Player player, Client_Play_Action_Req request)
    {
        var action = request.ActionType;
        if (request.ActionState == Released)
        {
            if (currentActions.TryGetValue(player, out var active))
                active.Repeats = false;
            return;
        }
        if (request.TargetObjId == 0 || !entityActions.ContainsKey(action))
        {
            Respond(player, request, !player.IsGhost && otherActions.TryGetValue(action, out var act) && act(player, request));
            return;
        }
        var entity = room.Find((uint)request.TargetObjId);
        if (entity == null || !CanDo(player, entity, action))
        {
            Respond(player, request, done: false);
            return;
        }
        if (!kinds.TryGetValue(action, out var kind))
        {
            Respond(player, request, entityActions[action].Act(player, entity, request));
            return;
        }
        Respond(player, request, done: true);
        var work = new Work(entity, request, kind, room.Now);
        if (!currentActions.TryGetValue(player, out var current))
            Start(player, work);
        else if (current.Request.ActionType == action && current.Target == entity)
            current.Repeats = true;
        else
            (current.Repeats, current.Next) = (false, work);
    }

    void Start(Player player, Work work)
    {
        currentActions[player] = work;
        player.Send(ServerMessageID.ServerActionState, new Server_Action_State
        {
            Actiontype = (int)work.Request.ActionType, Targetid = work.Request.TargetObjId,
        });
        player.Broadcast(ServerMessageID.ServerActionStart, new Server_Action_Start
        {
            ActionType = work.Kind.Type, ActionObjId = player.Id, ActionTargetId = work.Target.Id,
        });
        player.PlayAnimation(work.Kind.Animation);
        entityActions[work.Request.ActionType].OnStart?.Invoke(player, work.Target, work.Kind.Seconds);
    }

    void Continue(Player player, Work work)
    {
        double secondsSinceStart = room.Now - work.Since;
        bool canContinue = CanContinue(player, work);
        if (!work.HasHit && secondsSinceStart >= work.Kind.Strike)
        {
            work.HasHit = true;
            if (canContinue)
                player.SetAnimationState(work.Request.ActionType.ToString().ToLowerInvariant()); // Plays the sound.
            if (!canContinue || !entityActions[work.Request.ActionType].Act(player, work.Target, work.Request))
                work.Repeats = false;

            // Sent now, so that the client's next request arrives before the next stroke.
            if (!work.Repeats)
                player.Send(ServerMessageID.ServerActionState, new Server_Action_State());
        }
        if (secondsSinceStart < work.Kind.Seconds)
            return;
        if (work.Repeats && canContinue)
        {
            Start(player, work.Restart(room.Now));
            return;
        }
        Stop(player, work);
        if (work.Next is { } next && CanContinue(player, next))
            Start(player, next.Restart(room.Now));
    }

    bool CanContinue(Player player, Work work) =>
        room.Find(work.Target.Id) == work.Target && CanDo(player, work.Target, work.Request.ActionType);

    void Stop(Player player, Work work)
    {
        currentActions.Remove(player);
        player.Broadcast(ServerMessageID.ServerActionStop, new Server_Action_Stop
        {
            ActionType = work.Kind.Type, ActionObjId = player.Id,
        });
        if (!work.HasHit || work.Repeats)
            player.Send(ServerMessageID.ServerActionState, new Server_Action_State());
    }

    void Respond(Player player, Client_Play_Action_Req request, bool done) => player.Send(
        ServerMessageID.ServerPlayActionRsp,
        new Server_Play_Action_Rsp { Errorcode = done ? Done : Rejected, ActionType = request.ActionType, ObjId = request.TargetObjId });

    /// <summary>Whether the target offers the action to the player, who is near enough and has the right tool.</summary>
    public bool CanDo(Player player, Entity entity, Com_Actions action)
    {
        var tool = inventory.Worn(player, EquipSlot.Weapon)?.ItemKind;
        double now = room.Now;
        return !player.IsGhost && entityActions.ContainsKey(action) && entity.ActionsFor(player).Contains(action)
            && (kinds.GetValueOrDefault(action)?.Tool != true || tool?.Does.Contains(action) == true)
            && Vector2.Distance(player.PositionAt(now), entity.PositionAt(now)) <= Reach + entity.Radius
                + (action == Com_Actions.Attack ? tool?.Reach ?? 0 : 0);
    }

    sealed record Handler(Func<Player, Entity, Client_Play_Action_Req, bool> Act, Action<Player, Entity, double>? OnStart);

    sealed class Work(Entity entity, Client_Play_Action_Req request, ActionKind kind, double since)
    {
        public Entity Target => entity;

        public Client_Play_Action_Req Request => request;

        public ActionKind Kind => kind;

        public double Since => since;

        public bool HasHit { get; set; }

        /// <summary>Whether another stroke follows.</summary>
        public bool Repeats { get; set; } = kind.Lasts || request.ActionState == Held;

        public Work? Next { get; set; }

        public Work Restart(double now) => new(entity, request, kind, now);
    }
}
