using Engine.Scenes;

namespace Game;

public static partial class GameEvents
{
    /// <summary>The camera begins to turn. Carries the angle at which it will stop, in degrees.</summary>
    public static readonly GameEvent<float> LevelMsg_CameraTargetRotation = new(GameMessage.LevelMsg_CameraTargetRotation);
    /// <summary>The player was hit. The value is always true.</summary>
    public static readonly GameEvent<bool> FUIMsg_OnAttackHurtEffectChange = new(GameMessage.FUIMsg_OnAttackHurtEffectChange);
    /// <summary>Whether the player's sanity is low.</summary>
    public static readonly GameEvent<bool> FUIMsg_OnLowSanityEffectChange = new(GameMessage.FUIMsg_OnLowSanityEffectChange);
    /// <summary>Whether the player suffers from cold.</summary>
    public static readonly GameEvent<bool> FUIMsg_OnColdStateChange = new(GameMessage.FUIMsg_OnColdStateChange);
    /// <summary>Whether the player suffers from heat.</summary>
    public static readonly GameEvent<bool> FUIMsg_OnHotStateChange = new(GameMessage.FUIMsg_OnHotStateChange);
    /// <summary>Carries the object whose particles have stopped.</summary>
    public static readonly GameEvent<SceneObject> ui_OnUIParticleStopped = new(GameMessage.ui_OnUIParticleStopped);
}
