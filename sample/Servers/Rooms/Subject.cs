using Tovrin;

namespace Servers;

/// <summary>
/// One side of what goes on in a room. In its constructor it says which messages it handles, with <see cref="Room.On"/>;
/// what it has to keep goes into the records of the room and of each player, with <see cref="RecordWithParts.Part"/>. All of it is
/// called one after the other, never at the same time.
/// </summary>
public abstract class Subject
{
    /// <summary>Somebody comes from elsewhere, or wants to begin anew. Who has only lost his line doesn't.</summary>
    public virtual void Begin() { }

    /// <summary>Somebody is on the way here, which is the time to begin what takes long.</summary>
    /// <returns>The prefabs that a client had better load before it arrives.</returns>
    public virtual IEnumerable<string> Expect() => [];

    /// <summary>A client is about to make the room around its player: tells it what it needs before.</summary>
    public virtual void Prepare(Player player) { }

    /// <summary>Somebody stands in the room now.</summary>
    public virtual void Enter(Player player) { }

    /// <summary>Somebody is gone; the player's record is saved right after.</summary>
    public virtual void Leave(Player player) { }

    /// <summary>So much time has passed. It does while somebody is there.</summary>
    public virtual void Live(double seconds) { }

    /// <summary>Nobody is there, and the room ends. It begins anew when somebody wants to come, if ever.</summary>
    public virtual void End() { }

    /// <summary>Adds what everybody may know of a player.</summary>
    public virtual void Describe(Player player, Common_Creature figure) { }
}
