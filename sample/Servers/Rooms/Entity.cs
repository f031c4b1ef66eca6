using System.Numerics;
using Google.Protobuf;
using Tovrin;
using Property = Tovrin.ValueType;

namespace Servers;

/// <summary>A player, creature or object in a room. Players see it while they are near.</summary>
public abstract class Entity
{
    /// <summary>The id that clients know it by.</summary>
    public uint Id { get; internal set; }

    /// <summary>Players who see it now.</summary>
    public HashSet<Player> Viewers { get; } = [];

    /// <summary>Whether the player can see it when it is near.</summary>
    public virtual bool ExistsFor(Player player) => true;

    /// <summary>What players can do with it.</summary>
    public virtual IReadOnlyList<Com_Actions> Actions => [];

    /// <summary>What visitors of a home can do with it.</summary>
    protected virtual IReadOnlyList<Com_Actions> GuestActions => [];

    public virtual IReadOnlyList<Com_Actions> ActionsFor(Player player) => player.IsGuest ? GuestActions : Actions;

    /// <summary>Sends each viewer what they can do with it now.</summary>
    internal void SendActions()
    {
        foreach (var viewer in Viewers)
            viewer.Send(ServerMessageID.ServerActionsChange, new Server_Actions_Change { ObjId = Id, Actions = { ActionsFor(viewer) } });
    }

    /// <summary>From the middle to the edge.</summary>
    public virtual float Radius => 0;

    /// <param name="now">See <see cref="Room.Now"/>.</param>
    public abstract Vector2 PositionAt(double now);

    /// <summary>Sends it to the client of a player who has come near.</summary>
    public abstract void Show(Player viewer, double now);

    /// <summary>The figure that clients draw, if its name isn't that of the prefab.</summary>
    protected virtual string Figure => "";

    /// <summary>Plays an animation once.</summary>
    public virtual void PlayAnimation(string animation) => Broadcast(
        ServerMessageID.ServerAnimStatePlay,
        new Server_AnimState_Play { ObjId = Id, Animname = animation, Build = Figure, Bank = Figure });

    /// <summary>
    /// Changes the animation state, for which the client's tables list the sounds. The state is cleared again, so that clients notice when it
    /// repeats, and don't repeat the sound whenever the entity comes back into view.
    /// </summary>
    public void SetAnimationState(string state) => Broadcast(ServerMessageID.ServerPropChange, new Server_Prop_Change
    {
        Prop = new Server_Prop
        {
            ObjId = Id,
            PropertyString =
            {
                new Property_Info_String { Type = Property.PropStatename, Value = state },
                new Property_Info_String { Type = Property.PropStatename },
            },
        },
    });

    /// <summary>Shows a projectile that flies here from another entity and explodes.</summary>
    /// <param name="explosion">The explosion's id in the client's table of effects.</param>
    /// <param name="projectile">The projectile's id in the same table.</param>
    /// <param name="seconds">The flight time. With 0, it explodes at once.</param>
    public void ShowProjectile(int explosion, Entity from, int projectile = 1, double seconds = 0) => Broadcast(
        ServerMessageID.ServerShow2DprojectileRsp,
        new Server_Show_2DProjectile_Rsp
        {
            Ownerid = from.Id, Targetid = Id, Effectname = projectile, Lefttime = (int)(seconds * 100), Boomeffect = explosion,
        });

    /// <summary>Sends a message to everyone who sees this entity. If the entity is a player, they get the message, too.</summary>
    public virtual void Broadcast(ServerMessageID id, IMessage message) => BroadcastToOthers(id, message);

    /// <summary>Sends a message to everyone who sees this entity. If the entity is a player, they don't get the message.</summary>
    public void BroadcastToOthers(ServerMessageID id, IMessage message)
    {
        foreach (var viewer in Viewers)
            viewer.Send(id, message);
    }
}
