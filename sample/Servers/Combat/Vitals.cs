/*
 * Keeps each player's condition in a VitalsRecord that belongs to their role, and tells clients
 * whenever it changes. Tick drives the slow changes with timers that the whole room shares, while
 * Damage and Apply make the sudden ones. When health reaches 0, Damage sets the record's Ghost
 * flag, and Revive clears it again. Player.IsGhost is a copy of that flag, set by Enter and
 * SendGhost, so the record must change before SendGhost is called.
 */
using System.Numerics;
using Tovrin;
using Property = Tovrin.ValueType;

namespace Servers;

/// <summary>
/// The health, hunger, sanity and body temperature of players. Players without health are ghosts until somebody revives them or they
/// respawn at a portal.
/// </summary>
/// <param name="temperature">Null in rooms without weather.</param>
sealed class Vitals(Room room, PlayerMovement movement, PlayerActions actions, Inventory inventory, Temperature? temperature) : RoomSystem
{
    static readonly VitalsRules rules = Json.Table<VitalsRules>("vitals");

    /// <summary>With this speed, clients show only the end of an animation.</summary>
    const int SkipToEnd = -100;

    // The client's reasons for a change of health.
    const int NoReason = 0;
    const int HitReason = 7;

    // Text ids in the client's tables.
    const int NotNeededMessage = 85016;
    const int SpoiledMessage = 85023;
    const int FallenMessage = 85041;

    /// <summary>The time that clients expect if nobody helps the player.</summary>
    const int NoHelp = -1;

    /// <summary>
    /// The timers belong to the room, not to a player. Someone who enters shortly before one is due
    /// gets the first change early.
    /// </summary>
    readonly IntervalTimer hungerTimer = new(rules.SecondsToHunger);
    readonly IntervalTimer warmthTimer = new(rules.SecondsToCool);
    readonly IntervalTimer sanityTimer = new(rules.SecondsToFear);
    readonly IntervalTimer damageTimer = new(rules.SecondsToSuffer);

    public override void Start()
    {
        // The result decides whether the action is repeated, so a player goes on eating from the
        // same stack until Eat returns false.
        actions.On(Com_Actions.Eat, (player, request) => Eat(player, request.CondItemObjId));
        actions.On(Com_Actions.Backtolife, ReviveByPlayer,
            onStart: static (_, target, seconds) => SendReviveTime(target, (int)(seconds * 100)),
            onStop: static target => SendReviveTime(target, NoHelp));
        // The portals are Vector2 values, whose Y holds the Z of the world.
        room.On(ClientMessageID.ClientRequireDeadReasonReq, Client_Require_Dead_Reason_Req.Parser, (player, _) =>
            player.Send(ServerMessageID.ServerRequireDeadReasonRsp, new Server_Require_Dead_Reason_Rsp
            {
                Cause = RecordOf(player).Cause,
                MultiplayerPortalPos = { Portals.Select(portal => new position32 { X = (int)portal.X, Z = (int)portal.Y }) },
            }));
        room.On(ClientMessageID.ClientRebornRoleReq, Client_Reborn_Role_Req.Parser, (player, _) => Respawn(player));
    }

    /// <summary>A player was hit or has died. Damage from hunger or cold isn't reported unless the player dies.</summary>
    public event Action<Player>? Struck;

    /// <summary>
    /// Raised only for players who were ghosts, after they have been moved and revived.
    /// </summary>
    public event Action<Player>? Respawned;

    /// <summary>Players respawn at the nearest of these.</summary>
    public IReadOnlyList<Vector2> Portals { private get; set; } = [.. rules.Portals.Select(portal => new Vector2(portal.X, portal.Z))];

    /// <param name="cause">The cause of death, if the player dies: the prefab of a creature, "hunger" or "cold".</param>
    /// <param name="struck">Whether somebody hit the player. Clients show that.</param>
    public void Damage(Player player, int damage, string cause, bool struck = false)
    {
        var record = RecordOf(player);
        // Ghosts can't die twice, and the cause of their death isn't overwritten.
        if (player.IsGhost)
            return;
        // The floor of 0 matters because death is recognized by health being exactly 0: 5 health
        // minus 8 damage leaves 0, not -3.
        record.Health = Math.Max(0, record.Health - damage);
        player.Save();
        if (struck || record.Health == 0)
            Struck?.Invoke(player);
        SendHealth(player, struck ? HitReason : NoReason);
        if (record.Health > 0)
        {
            if (struck)
            {
                // Clients stop their own player for an animation. A bite mustn't end the walk.
                if (player.Walk.Speed == 0)
                    player.PlayAnimation("hurt");
                player.SetAnimationState("hurt");
            }
            return;
        }
        (record.Cause, record.Ghost) = (cause, true);
        // This must follow the change of the record, from which it copies the flag to IsGhost.
        SendGhost(player);
        foreach (var other in player.Viewers.Where(static other => !other.IsGhost))
            other.ShowMessage(FallenMessage, player.Role.Card.Name);
        player.SetAnimationState("death");
    }

    /// <returns>In percent.</returns>
    public float HealthOf(Player player) => 100f * RecordOf(player).Health / MaxHealthOf(player);

    public static int MaxHunger => rules.Hunger;

    public static int MaxSanity => rules.Mind;

    /// <summary>
    /// The first level adds nothing. With a Health of 100 and a HealthPerLevel of 10, level 3 gives
    /// 100 + 2 * 10 = 120.
    /// </summary>
    public static int MaxHealthOf(Player player) => rules.Health + (player.Role.Card.Level - 1) * rules.HealthPerLevel;

    /// <returns>In degrees.</returns>
    public int WarmthOf(Player player) => RecordOf(player).Warmth;

    /// <summary>Players keep food that wouldn't do them any good.</summary>
    bool Eat(Player player, int id)
    {
        // The id comes from the client, so it may belong to no item in the player's bags, or to
        // one that isn't a meal. Nothing is eaten then. The same check ends repeated eating once
        // the stack is used up.
        if (inventory.BagsOf(player).Find(id) is not ({ } bag, { ItemKind.Meal: { } meal } food))
            return false;
        var record = RecordOf(player);
        var effects = meal.AtFreshness(food.Fresh);
        if (!Helps(effects))
        {
            // If the meal would help when fresh, only its age is to blame. Otherwise, the player
            // doesn't need it.
            player.ShowMessage(Helps(meal) ? SpoiledMessage : NotNeededMessage);
            return false;
        }
        player.SetAnimationState(food.ItemKind.IsDrink ? "drink" : "eat");
        Apply(player, effects);
        // The bag must be up to date before SendChanges, so an empty stack is removed first.
        if (--food.Count == 0)
            bag.Remove(food);
        inventory.SendChanges(bag);
        return true;

        // One gain is enough, and a need that is already full doesn't count. Harmful effects don't
        // prevent eating, and Apply still applies them.
        bool Helps(Meal meal) => (meal.Hunger > 0 && record.Hunger < rules.Hunger) || (meal.Mind > 0 && record.Mind < rules.Mind)
            || (meal.Health > 0 && record.Health < MaxHealthOf(player));
    }

    /// <summary>Applies the effects of food, or of a skill or buff that heals.</summary>
    public void Apply(Player player, Meal meal)
    {
        // The lower limit is 1 because only Damage turns players into ghosts. A meal with -10
        // health leaves a player who has 4 with 1.
        RecordOf(player).Health = Math.Clamp(RecordOf(player).Health + meal.Health, 1, MaxHealthOf(player));
        SendHealth(player);
        ChangeNeeds(player, meal);
    }

    /// <summary>
    /// Changes only hunger and sanity; the meal's health is ignored here. Tick uses it too, with
    /// meals of a single point.
    /// </summary>
    void ChangeNeeds(Player player, Meal meal)
    {
        var record = RecordOf(player);
        // Comparing the values after clamping avoids useless messages: at 0 hunger, another -1
        // changes nothing and nothing is sent.
        var before = (record.Hunger, record.Mind);
        record.Hunger = Math.Clamp(record.Hunger + meal.Hunger, 0, rules.Hunger);
        record.Mind = Math.Clamp(record.Mind + meal.Mind, 0, rules.Mind);
        if ((record.Hunger, record.Mind) != before)
            SendNeeds(player);
    }

    public override void Describe(Player player, Common_Creature figure)
    {
        var record = RecordOf(player);
        figure.Prop.PropertyInt.AddRange(
        [
            CharacterAppearance.Value(Property.PropHealthCurrent, record.Health),
            CharacterAppearance.Value(Property.PropHealthMax, MaxHealthOf(player)),
            CharacterAppearance.Value(Property.PropHungerCurrent, record.Hunger),
            CharacterAppearance.Value(Property.PropHungerMax, rules.Hunger),
            CharacterAppearance.Value(Property.PropSanityCurrent, record.Mind),
            CharacterAppearance.Value(Property.PropSanityMax, rules.Mind),
            CharacterAppearance.Value(Property.PropGhostFlag, record.Ghost ? 1 : 0),
        ]);
        // Whoever sees the figure after the death needs the pose of the body, not the fall.
        if (record.Ghost)
            figure.Animupdate.Playlist.Add(new AnimState_Play { Animname = "death", Speed = SkipToEnd });
    }

    public override void Enter(Player player)
    {
        // The record's flag can already be set when a player enters, and the other methods check
        // only IsGhost.
        player.IsGhost = RecordOf(player).Ghost;
        if (player.IsGhost)
            SendGhost(player);
    }

    public override void Tick(double seconds)
    {
        // In the camp, players can take their time to choose the next room.
        bool isResting = room.Type == WorldType.WorldCamp;
        // In the camp, IsDue isn't even called, so the time spent there doesn't count towards
        // hunger. The same goes for the damage timer below.
        if (!isResting && hungerTimer.IsDue(seconds))
            ForEachAlive(player => ChangeNeeds(player, new Meal(Hunger: -1)));
        if (warmthTimer.IsDue(seconds))
            ForEachAlive(AdjustWarmth);
        // Without weather there is no light to check, and sanity changes only through meals.
        // Otherwise, each player's own position decides whether they gain or lose.
        if (temperature != null && sanityTimer.IsDue(seconds))
            ForEachAlive(player => ChangeNeeds(player, new Meal(Mind: temperature.IsDark(player.PositionAt(room.Now)) ? -1 : 1)));
        if (!isResting && damageTimer.IsDue(seconds))
            ForEachAlive(Suffer);
    }

    /// <summary>
    /// Ghosts are left out, so their needs stand still until they are revived.
    /// </summary>
    void ForEachAlive(Action<Player> action) => room.ForEach(room.Players.Where(static player => !player.IsGhost), action);

    void AdjustWarmth(Player player)
    {
        var record = RecordOf(player);
        int air = temperature?.At(player.PositionAt(room.Now)) ?? VitalsRules.Pleasant;
        // One degree at a time: from 30 with an air of -5, it takes 35 steps to get there. Sign
        // gives 0 once both are equal. Without weather, the air counts as pleasant, and warmth
        // returns to that.
        record.Warmth += Math.Sign(air - record.Warmth);
        player.Send(ServerMessageID.ServerTemperatureNtf, new Server_Temperature_Ntf
        {
            WorldTemperature = air, PlayerTemperature = record.Warmth * 100,
        });
    }

    /// <summary>
    /// Cold goes first, so a player who is also hungry loses one point, not two. Hunger stops at
    /// HealthOfHungry: if that is 10, health falls from 11 to 10 and stays there. Cold has no such
    /// limit and can kill.
    /// </summary>
    void Suffer(Player player)
    {
        var record = RecordOf(player);
        if (record.Warmth < 0)
            Damage(player, 1, "cold");
        else if (record.Hunger == 0 && record.Health > rules.HealthOfHungry)
            Damage(player, 1, "hunger");
    }

    /// <returns>Always false, so that the action isn't repeated.</returns>
    bool ReviveByPlayer(Player helper, Entity target, Client_Play_Action_Req request)
    {
        // Checked when the action takes effect, since the target may have been revived in the
        // meantime.
        if (target is not Player { IsGhost: true } player)
            return false;
        Revive(player);
        return false;
    }

    /// <summary>Clients show the time that is left.</summary>
    /// <param name="time">In hundredths of a second, or <see cref="NoHelp"/>.</param>
    static void SendReviveTime(Entity target, int time) =>
        target.Broadcast(ServerMessageID.ServerBackToLifeTime, new Server_BackToLife_Time { Objid = target.Id, Uptime = time });

    /// <summary>Revives all ghosts where they are.</summary>
    public void ReviveAll()
    {
        // Unlike Respawn, this neither moves the players nor raises Respawned.
        foreach (var player in room.Players.Where(player => player.IsGhost))
            Revive(player);
    }

    void Respawn(Player player)
    {
        // Remembered because Revive clears IsGhost, which the last step still needs. Living
        // players just get the response.
        bool wasGhost = player.IsGhost;
        if (wasGhost)
        {
            var position = player.PositionAt(room.Now);
            // There must be at least one portal, as MinBy throws for an empty list of vectors.
            // Squared distances give the same order as real ones.
            player.Teleport(movement.FindFreePlace(player, Portals.MinBy(portal => Vector2.DistanceSquared(portal, position))));
            Revive(player);
        }
        player.Send(ServerMessageID.ServerRebornRoleRsp, new Server_Reborn_Role_Rsp());
        if (wasGhost)
            Respawned?.Invoke(player);
    }

    void Revive(Player player)
    {
        var record = RecordOf(player);
        record.Ghost = false;
        record.Health = rules.HealthAfterDeath;
        // Hunger and sanity stay as they were, but warmth is reset. Otherwise, somebody who froze
        // to death would go on losing health at once.
        record.Warmth = VitalsRules.Pleasant;
        SendHealth(player);
        SendNeeds(player);
        SendGhost(player);
        player.Save();
    }

    /// <summary>
    /// Serves death, revival and entering alike, since everything it sends follows from the
    /// record's flag. The player and the others get different properties for it.
    /// </summary>
    void SendGhost(Player player)
    {
        player.IsGhost = RecordOf(player).Ghost;
        uint flag = player.IsGhost ? 1u : 0;
        player.Send(ServerMessageID.ServerPropChange, CharacterAppearance.Change(player, (Property.PropLock, (int)flag)));
        player.Send(ServerMessageID.ServerGhostFlagChange, new Server_Ghost_Flag_Change { GhostFlag = flag });
        player.BroadcastToOthers(ServerMessageID.ServerPropChange, CharacterAppearance.Change(player, (Property.PropGhostFlag, (int)flag)));
        player.BroadcastToOthers(ServerMessageID.ServerActionsChange, new Server_Actions_Change { ObjId = player.Id, Actions = { player.Actions } });
        player.PlayAnimation(player.IsGhost ? "death" : "idle_loop");
    }

    /// <summary>
    /// Everybody who sees the player gets this, whereas SendNeeds informs only the player.
    /// </summary>
    void SendHealth(Player player, int reason = NoReason)
    {
        var change = CharacterAppearance.Change(
            player, (Property.PropHealthCurrent, RecordOf(player).Health), (Property.PropHealthMax, MaxHealthOf(player)));
        change.Reason = reason;
        player.Broadcast(ServerMessageID.ServerPropChange, change);
    }

    void SendNeeds(Player player) => player.Send(ServerMessageID.ServerPropChange, CharacterAppearance.Change(
        player,
        (Property.PropHungerCurrent, RecordOf(player).Hunger), (Property.PropSanityCurrent, RecordOf(player).Mind)));

    /// <summary>
    /// The callers rely on getting the same object each time: Damage changes the record, and
    /// SendHealth then reads the new health through its own call.
    /// </summary>
    static VitalsRecord RecordOf(Player player) => player.Role.Part<VitalsRecord>("body");
}
