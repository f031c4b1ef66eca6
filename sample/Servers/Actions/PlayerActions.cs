using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>
/// Handles the actions that players request. Systems call <see cref="On"/> to register what an action does. This class has the rules for
/// all actions: the target must offer the action and be near enough, the player must hold the right tool, and the action takes time.
/// </summary>
public sealed class PlayerActions(Room room, Inventory inventory) : RoomSystem
{
    /// <summary>From the player's position to the edge of the target. Clients come nearer than that, but the target may have walked on.</summary>
    const float Reach = 4;

    // The states of the button.
    const int Held = 1;
    const int Released = 2;

    static readonly Dictionary<Com_Actions, ActionKind> kinds = Json.Table<Dictionary<Com_Actions, ActionKind>>("actions");

    /// <summary>Actions that use an item on somebody or something. They start in the bag, not with a click on the target.</summary>
    static readonly Com_Actions[] actionsWithItems = [Com_Actions.Fertilize, Com_Actions.Givealltoplayer];

    readonly Dictionary<Com_Actions, Handler> entityActions = [];
    readonly Dictionary<Com_Actions, Func<Player, Client_Play_Action_Req, bool>> otherActions = [];

    /// <summary>What each player is doing.</summary>
    readonly Dictionary<Player, TargetedAction> currentActions = [];

    public override void Start() => room.On(ClientMessageID.ClientPlayActionReq, Client_Play_Action_Req.Parser, HandleRequest);

    /// <summary>Registers an action on an entity. If the action consists of strokes, <paramref name="act"/> is called for each.</summary>
    /// <param name="act">Returns whether anything happened.</param>
    /// <param name="onStart">Called at the start of each stroke, with its duration.</param>
    /// <param name="onStop">Called when nobody does the action with the entity any more.</param>
    public void On(
        Com_Actions action, Func<Player, Entity, Client_Play_Action_Req, bool> act, Action<Player, Entity, double>? onStart = null,
        Action<Entity>? onStop = null) => entityActions.Add(action, new Handler(act, onStart, onStop));

    /// <summary>Registers an action without a target, such as eating or dropping an item.</summary>
    /// <param name="act">Returns whether anything happened.</param>
    public void On(Com_Actions action, Func<Player, Client_Play_Action_Req, bool> act) => otherActions.Add(action, act);

    /// <summary>Lists what players can do without a tool. Clients add what the tool in hand can do.</summary>
    public override void Describe(Player player, Common_Creature figure) =>
        figure.Actions.Add(entityActions.Keys.Except(actionsWithItems).Where(action => kinds.GetValueOrDefault(action)?.Tool != true));

    public override void Leave(Player player)
    {
        if (currentActions.TryGetValue(player, out var current))
            Stop(player, current);
    }

    public override void Tick(double seconds)
    {
        room.ForEach(currentActions.ToArray(), entry =>
        {
            var (player, current) = entry;
            if (player.Walk.Speed > 0 && player.Walk.Since > current.Since)
                Stop(player, current);
            else
                Continue(player, current);
        });
    }

    public bool IsBusy(Player player) => currentActions.ContainsKey(player);

    void HandleRequest(Player player, Client_Play_Action_Req request)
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
        var next = new TargetedAction(entity, request, kind);
        if (!currentActions.TryGetValue(player, out var current))
            StartStroke(player, next);
        else if (current.Request.ActionType == action && current.Target == entity)
            (current.Repeats, current.Next) = (true, null);
        else
            (current.Repeats, current.Next) = (false, next);
    }

    void StartStroke(Player player, TargetedAction current)
    {
        currentActions[player] = current;
        (current.Since, current.HasHit) = (room.Now, false);
        current.Repeats = current.Kind.Lasts || current.Request.ActionState == Held;
        player.Send(ServerMessageID.ServerActionState, new Server_Action_State
        {
            Actiontype = (int)current.Request.ActionType, Targetid = current.Request.TargetObjId,
        });
        player.Broadcast(ServerMessageID.ServerActionStart, new Server_Action_Start
        {
            ActionType = current.Kind.Type, ActionObjId = player.Id, ActionTargetId = current.Target.Id,
        });
        player.PlayAnimation(current.Kind.Animation);
        entityActions[current.Request.ActionType].OnStart?.Invoke(player, current.Target, current.Kind.Seconds);
    }

    void Continue(Player player, TargetedAction current)
    {
        double secondsSinceStart = room.Now - current.Since;
        bool canContinue = CanContinue(player, current);
        if (!current.HasHit && secondsSinceStart >= current.Kind.Strike)
        {
            current.HasHit = true;
            if (canContinue)
                player.SetAnimationState(current.Request.ActionType.ToString().ToLowerInvariant()); // Plays the sound.
            if (!canContinue || !entityActions[current.Request.ActionType].Act(player, current.Target, current.Request))
                current.Repeats = false;

            // Sent now, so that the client's next request arrives before the next stroke.
            if (!current.Repeats)
                player.Send(ServerMessageID.ServerActionState, new Server_Action_State());
        }
        if (secondsSinceStart < current.Kind.Seconds)
            return;
        if (current.Repeats && canContinue)
        {
            StartStroke(player, current);
            return;
        }
        Stop(player, current);
        if (current.Next is { } next && CanContinue(player, next))
            StartStroke(player, next);
    }

    bool CanContinue(Player player, TargetedAction current) =>
        room.Find(current.Target.Id) == current.Target && CanDo(player, current.Target, current.Request.ActionType);

    void Remove(Player player, TargetedAction current)
    {
        currentActions.Remove(player);
        var action = current.Request.ActionType;
        if (!currentActions.Values.Any(other => other.Target == current.Target && other.Request.ActionType == action))
            entityActions[action].OnStop?.Invoke(current.Target);
    }

    void Stop(Player player, TargetedAction current)
    {
        Remove(player, current);
        player.Broadcast(ServerMessageID.ServerActionStop, new Server_Action_Stop
        {
            ActionType = current.Kind.Type, ActionObjId = player.Id,
        });
        if (!current.HasHit || current.Repeats)
            player.Send(ServerMessageID.ServerActionState, new Server_Action_State());
    }

    void Respond(Player player, Client_Play_Action_Req request, bool done) => player.Send(
        ServerMessageID.ServerPlayActionRsp,
        new Server_Play_Action_Rsp { Errorcode = done ? Done : Rejected, ActionType = request.ActionType, ObjId = request.TargetObjId });

    /// <summary>Whether the target offers the action to the player, who is near enough and has the right tool.</summary>
    public bool CanDo(Player player, Entity entity, Com_Actions action)
    {
        var tool = inventory.Worn(player, EquipSlot.Weapon)?.ItemKind;
        return !player.IsGhost && entityActions.ContainsKey(action) && entity.ActionsFor(player).Contains(action)
            && (kinds.GetValueOrDefault(action)?.Tool != true || tool?.Does.Contains(action) == true)
            && (action == Com_Actions.Givealltoplayer // The friend may walk on, or sit across the table.
                || Vector2.Distance(player.PositionAt(room.Now), entity.PositionAt(room.Now))
                    <= Reach + entity.Radius + (action == Com_Actions.Attack ? tool?.Reach ?? 0 : 0));
    }

    sealed record Handler(
        Func<Player, Entity, Client_Play_Action_Req, bool> Act, Action<Player, Entity, double>? OnStart, Action<Entity>? OnStop);

    /// <summary>A player's action on a target, which can take several strokes.</summary>
    sealed class TargetedAction(Entity target, Client_Play_Action_Req request, ActionKind kind)
    {
        public Entity Target => target;

        public Client_Play_Action_Req Request => request;

        public ActionKind Kind => kind;

        /// <summary>When the current stroke started.</summary>
        public double Since { get; set; }

        public bool HasHit { get; set; }

        /// <summary>Whether another stroke follows.</summary>
        public bool Repeats { get; set; }

        /// <summary>Starts when this action ends.</summary>
        public TargetedAction? Next { get; set; }
    }
}
