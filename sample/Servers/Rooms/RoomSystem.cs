using Tovrin;

namespace Servers;

/// <summary>
/// Controls one part of a room, such as crafting or the weather. <see cref="Start"/> registers the messages that the system handles with
/// <see cref="Room.On"/>. What has to be saved goes into the records of the room and of each player, see
/// <see cref="RecordWithParts.Part"/>.
/// </summary>
public abstract class RoomSystem
{
    // The results of most requests, as clients number them.
    protected const int Done = 0;
    protected const int Rejected = 1;

    /// <summary>The room starts. Nobody is in it yet.</summary>
    public virtual void Start() { }

    /// <summary>
    /// The first player is on the way here. Place everything now that takes long, and all obstacles, because players mustn't arrive inside
    /// one.
    /// </summary>
    public virtual void Populate() { }

    /// <summary>A player is about to arrive from another room, or restarts this one. Not called after a lost connection.</summary>
    public virtual void SetUp(Player player) { }

    /// <summary>A player is on the way here.</summary>
    /// <returns>Prefabs that the client should load before it arrives.</returns>
    public virtual IEnumerable<string> Preload() => [];

    /// <summary>The player's client is about to build the room. Whatever it needs for that is sent here.</summary>
    public virtual void Prepare(Player player) { }

    /// <summary>The player is in the room now.</summary>
    public virtual void Enter(Player player) { }

    /// <summary>The player has left. Their record is saved right afterwards.</summary>
    public virtual void Leave(Player player) { }

    /// <summary>Runs on every tick while there are players in the room.</summary>
    public virtual void Tick(double seconds) { }

    /// <summary>The empty room shuts down. It starts again when a player needs it.</summary>
    public virtual void ShutDown() { }

    /// <summary>Adds what other players can see about a player.</summary>
    public virtual void Describe(Player player, Common_Creature figure) { }
}
