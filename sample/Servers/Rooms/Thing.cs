using System.Numerics;
using Google.Protobuf;
using Tovrin;
using Property = Tovrin.ValueType;

namespace Servers;

/// <summary>Somebody or something in a room. Players see it while they are near.</summary>
public abstract class Thing
{
    /// <summary>By which clients know it.</summary>
    public uint Number { get; internal set; }

    /// <summary>Who sees it now.</summary>
    public HashSet<Player> Viewers { get; } = [];

    /// <summary>What players can do with it.</summary>
    public virtual IReadOnlyList<Com_Actions> Actions => [];

    /// <summary>What those can do with it who only visit a home.</summary>
    protected virtual IReadOnlyList<Com_Actions> ActionsOfGuests => [];

    public virtual IReadOnlyList<Com_Actions> ActionsFor(Player player) => player.IsGuest ? ActionsOfGuests : Actions;

    /// <summary>From its middle to its edge.</summary>
    public virtual float Width => 0;

    /// <param name="now">As <see cref="Room.Now"/>.</param>
    public abstract Vector2 PlaceAt(double now);

    /// <summary>Tells a player's client of it, who comes near.</summary>
    public abstract void Show(Player viewer, double now);

    /// <summary>The client's figure that has its pictures, where they aren't found by the prefab.</summary>
    protected virtual string Figure => "";

    /// <summary>Plays an animation once.</summary>
    public virtual void Play(string animation) => TellAll(
        ServerMessageID.ServerAnimStatePlay,
        new Server_AnimState_Play { ObjId = Number, Animname = animation, Build = Figure, Bank = Figure });

    /// <summary>Its client's tables say what is heard of each state: of changes only, so the one before ends first.</summary>
    public void Enter(string state) => TellAll(ServerMessageID.ServerPropChange, new Server_Prop_Change
    {
        Prop = new Server_Prop
        {
            ObjId = Number,
            PropertyString =
            {
                new Property_Info_String { Type = Property.PropStatename },
                new Property_Info_String { Type = Property.PropStatename, Value = state },
            },
        },
    });

    /// <summary>Something flies here from elsewhere, and bursts.</summary>
    /// <param name="thrown">As the client's table of effects numbers it, as it does <paramref name="burst"/>.</param>
    /// <param name="seconds">0: it bursts at once.</param>
    public void Burst(int burst, Thing from, int thrown = 1, double seconds = 0) => TellAll(
        ServerMessageID.ServerShow2DprojectileRsp,
        new Server_Show_2DProjectile_Rsp
        {
            Ownerid = from.Number, Targetid = Number, Effectname = thrown, Lefttime = (int)(seconds * 100), Boomeffect = burst,
        });

    /// <summary>Tells all who see it, and whose it is.</summary>
    public virtual void TellAll(ServerMessageID what, IMessage message) => Tell(what, message);

    /// <summary>Tells all others who see it.</summary>
    public void Tell(ServerMessageID what, IMessage message)
    {
        foreach (var viewer in Viewers)
            viewer.Send(what, message);
    }
}
