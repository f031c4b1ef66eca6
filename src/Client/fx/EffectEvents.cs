using Engine.Scenes;

namespace Game;

public static partial class GameEvents
{
    public static readonly GameEvent<float> LevelMsg_CameraTargetRotation = new(GameMessage.LevelMsg_CameraTargetRotation);
    public static readonly GameEvent<bool> FUIMsg_OnAttackHurtEffectChange = new(GameMessage.FUIMsg_OnAttackHurtEffectChange);
    public static readonly GameEvent<bool> FUIMsg_OnLowSanityEffectChange = new(GameMessage.FUIMsg_OnLowSanityEffectChange);
    public static readonly GameEvent<bool> FUIMsg_OnColdStateChange = new(GameMessage.FUIMsg_OnColdStateChange);
    public static readonly GameEvent<bool> FUIMsg_OnHotStateChange = new(GameMessage.FUIMsg_OnHotStateChange);
    public static readonly GameEvent<SceneObject> ui_OnUIParticleStopped = new(GameMessage.ui_OnUIParticleStopped);
}
