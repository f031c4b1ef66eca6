/*
 * Controls an animation's creature through server-style messages that are built on the client.
 * CreateCreature comes first, because it sets CurrentModel, on which the animation, rotation and
 * position methods act; they do nothing once that unit is destroyed. The attach method acts on the
 * player's own unit instead. Finished animations of the creature come back through
 * WexaAnimRender_Complete, where a subclass can choose the next step.
 */
using System.Numerics;
using Tovrin;

namespace Game;

public abstract partial class LocalAnimtorBase
{
    /// <summary>The creature that this animation controls. The unit manager doesn't update it.</summary>
    public UnitBase? CurrentModel { get; private set; }

    /// <summary>The player's position.</summary>
    public virtual Vector3 GetBasePoint() => GameApp.Instance.UnitManager.Self?.Skin?.Position ?? Vector3.Zero;

    /// <summary>Called when the creature has finished an animation.</summary>
    public virtual void WexaAnimRender_Complete(bool isloop, string anim_name) { }

    /// <summary>The angle from one position to another, in degrees.</summary>
    public float GetAngleToPoint(Vector3 self, Vector3 target) => UnitBase.GetAngleToPoint(self, target);

    /// <summary>
    /// Builds a creature record, lets the level manager create the unit, and then looks it up by
    /// objId. Returns null if no unit with a skin is found. The height of appearPos is ignored.
    /// </summary>
    public UnitBase? CreateCreature(
        uint objId, string prefab, string build, string bank, string animation, Vector3 appearPos, float angle)
    {
        var record = new Common_Creature
        {
            UserObjId = objId,
            UserId = objId,
            Prefab = prefab,
            Build = build,
            Bank = bank,
            Animname = animation,
            AnimOffset = 4,
            Prop = new Server_Prop(),
        };
        UtilFunc.AddProperty(record.Prop, ValueType.PropPosX, Hundredths(appearPos.X));
        UtilFunc.AddProperty(record.Prop, ValueType.PropPosY, 0);
        UtilFunc.AddProperty(record.Prop, ValueType.PropPosZ, Hundredths(appearPos.Z));
        // Whole degrees here, unlike the direction in SendLocalProtocal_PosSync, which is in
        // hundredths.
        UtilFunc.AddProperty(record.Prop, ValueType.PropRotation, (int)angle);
        GameApp.Instance.LevelManager?.CreateUnit(record, LevelUnitManager.NoDrop, x: 0, y: 0, z: 0);
        CurrentModel = GameApp.Instance.UnitManager.GetUnitByObjId(objId);
        if (CurrentModel?.Skin is not { } skin)
            return null;
        // Must follow the lookup above, which finds the unit through the manager. SwitchAnim adds
        // the unit again when the player enters the new level.
        GameApp.Instance.UnitManager.RemoveUnitFromUnitManager(CurrentModel);
        if (skin.WexaAnimRender is { } renderer)
            renderer.Complete += WexaAnimRender_Complete;
        // The creature has to outlast the level in which it was created.
        if (skin.SkinObj is { } shown)
            shown.Persistent = true;
        return CurrentModel;
    }

    /// <param name="isPush">Play it after the queued animations, instead of replacing them.</param>
    public virtual void SendLocalProtocal_AnimPlay(string anim, bool isPush, bool isLoop)
    {
        if (!UnitBase.IsDestroyed(CurrentModel))
            CurrentModel.ON_Server_AnimState_Play(new() { Animname = anim, Ispush = isPush, Isloop = isLoop });
    }

    /// <summary>Attaches the player to a symbol of another unit. Owner 0 detaches the player again.</summary>
    public virtual void SendLocalProtocal_AttachPlayerSelf2Owner(uint owner, string symbol, Vector3 offset)
    {
        UnitBase? player = GameApp.Instance.UnitManager.Self;
        if (UnitBase.IsDestroyed(player))
            return;
        (player.Data!.OwnerID, player.Data.OwnerSymbols, player.Data.OwnerOffset) = (owner, symbol, offset);
        // The owner data above is set first, so that the skin attaches to the new owner.
        if (owner != 0)
            player.Skin!.SetupOwner();
        else
            player.Skin!.RemoveAttachSymbols();
    }

    /// <summary>Has no effect, because <see cref="UnitBase.SetRotation"/> doesn't turn the unit.</summary>
    public virtual void SendLocalProtocal_Rotation(float rotation)
    {
        if (!UnitBase.IsDestroyed(CurrentModel))
            CurrentModel.SetRotation(rotation);
    }

    /// <summary>
    /// Moves the creature by a position message. Position, angle and speed are all sent in
    /// hundredths, so a speed of 6 becomes 600.
    /// </summary>
    public virtual void SendLocalProtocal_PosSync(Vector3 pos, float angle, int speed, int type)
    {
        if (UnitBase.IsDestroyed(CurrentModel))
            return;
        CurrentModel.netSyncPosition(new Server_Pos_Sync
        {
            X = Hundredths(pos.X),
            Y = Hundredths(pos.Y),
            Z = Hundredths(pos.Z),
            Direction = Hundredths(angle),
            Speed = speed * 100,
            Type = type,
        });
    }

    /// <summary>
    /// The cast cuts toward zero: 1.239 becomes 123, and -1.239 becomes -123.
    /// </summary>
    static int Hundredths(float value) => (int)(value * 100);
}
