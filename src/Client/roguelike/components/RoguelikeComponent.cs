namespace Game;

/// <summary>The base of classes that react to doors and new rooms.</summary>
[ForScripts]
public abstract class RoguelikeComponent
{
    public virtual void Initial()
    {
        GameEvents.Roguelike_On_Door_Open.Add(OnDoorOpen);
        GameEvents.Roguelike_On_Door_Close.Add(OnDoorClose);
        GameEvents.Roguelike_On_Door_Enter.Add(OnDoorEnter);
        GameEvents.Roguelike_On_Room_Enter.Add(OnRoomEnter);
        GameEvents.Roguelike_Aim_Changed.Add(OnAimChanged);
    }

    /// <summary>Called each frame.</summary>
    public virtual void Update() { }

    public virtual void Destroy()
    {
        GameEvents.Roguelike_On_Door_Open.Remove(OnDoorOpen);
        GameEvents.Roguelike_On_Door_Close.Remove(OnDoorClose);
        GameEvents.Roguelike_On_Door_Enter.Remove(OnDoorEnter);
        GameEvents.Roguelike_On_Room_Enter.Remove(OnRoomEnter);
        GameEvents.Roguelike_Aim_Changed.Remove(OnAimChanged);
    }

    protected virtual void OnDoorOpen(IRogueLikeDoor door) { }

    protected virtual void OnDoorClose(IRogueLikeDoor door) { }

    /// <summary>Called when the player walks into a door.</summary>
    protected virtual void OnDoorEnter(IRogueLikeDoor door) { }

    protected virtual void OnRoomEnter() { }

    /// <summary>Called before <see cref="OnRoomEnter"/> in a new room, and when the room's task changes.</summary>
    protected virtual void OnAimChanged() { }
}
