using System.Numerics;
using Game;
using Google.Protobuf.Collections;
using Tovrin;

namespace SquaredUnits;

/// <summary>
/// The record of a stationary object, which is a unit only while it is in view. The record also follows the server's messages while
/// the object is out of view.
/// </summary>
[ForScripts]
public sealed class SquaredData
{
    /// <summary>Shows only the last frame of an animation that ended long ago.</summary>
    const int SpeedToLastFrame = -100;

    /// <summary>Used until the real size is known.</summary>
    static readonly Vector3[] defaultBounds = [new(-5, 0, 0), new(5, 0, 0), new(-5, 16, 0), new(5, 16, 0)];

    readonly Common_Creature creature;

    internal SquaredData(Server_Creature_Appear appear)
    {
        Appear = appear;
        creature = appear.Creature;
        creature.Prop ??= new Server_Prop { ObjId = creature.UserObjId };
        if (creature.Prop.PropertyString.FirstOrDefault(static property => property.Type == ValueType.PropOwner)
            is { Value.Length: > 0 } ownerProperty)
            creature.Owner = (int)UnitBase.CarrierOf(ownerProperty.Value);
        ReadProperties();
    }

    public uint ID => creature.UserObjId;

    public string Prefab => creature.Prefab;

    /// <summary>The unit that carries this one; 0 if there is none.</summary>
    public uint Owner => (uint)creature.Owner;

    public Vector3 Pos { get; private set; }

    /// <summary>In hundredths.</summary>
    public int LightRange { get; private set; }

    /// <summary>Whether it was in view in the latest frame.</summary>
    public bool IsInRange { get; internal set; }

    /// <summary>Whether the player is moving the object, so that it must stay visible.</summary>
    public bool IsInTerrainModeSelected { get; internal set; }

    /// <summary>The corners of the object as it is drawn, relative to its position.</summary>
    public Vector3[] LocalBoundNodes { get; } = [.. defaultBounds];

    /// <summary>The server's message about the object, updated with all later changes.</summary>
    internal Server_Creature_Appear Appear { get; }

    /// <param name="buff">Null when the buff has ended.</param>
    internal void SetBuff(int guid, StatusBuffItem? buff)
    {
        for (int i = creature.Buffs.Count - 1; i >= 0; i--)
        {
            if (creature.Buffs[i].Statusguid == guid)
                creature.Buffs.RemoveAt(i);
        }
        if (buff != null)
            creature.Buffs.Add(buff.Clone());
    }

    internal bool HasAction(Com_Actions action) => action == 0 || creature.Actions.Contains(action);

    internal void SetBounds(UnitBase? unit) => unit?.Skin?.GetWorldNodes(LocalBoundNodes);

    internal void Merge(Server_Prop_Change change)
    {
        foreach (var property in change.Prop.PropertyInt)
            Set(creature.Prop.PropertyInt, property.Type, property.Value, addNew: true);
        foreach (var property in change.Prop.PropertyString)
        {
            var existing = creature.Prop.PropertyString.FirstOrDefault(other => other.Type == property.Type);
            if (existing == null)
                creature.Prop.PropertyString.Add(existing = new Property_Info_String { Type = property.Type });
            if (property.Type == ValueType.PropOwner && property.Value != existing.Value)
                creature.Owner = (int)UnitBase.CarrierOf(property.Value);
            existing.Value = property.Value;
        }
        ReadProperties();
    }

    internal void Merge(Server_Actions_Change change)
    {
        creature.Actions.Clear();
        creature.Actions.Add(change.Actions);
        creature.Noclick = change.Noclick;
    }

    internal void Merge(Server_AnimState_Play play)
    {
        creature.Animname = "";
        var update = creature.Animupdate ??= new Server_AnimState_Update();
        (update.ObjId, update.Build, update.Bank) = (play.ObjId, play.Build, play.Bank);
        update.Playlist.Clear();
        update.Playlist.Add(new Tovrin.AnimState_Play
        {
            Animname = play.Animname,
            Isloop = play.Isloop,
            Percent = play.Percent,
            Speed = play.Isloop ? play.Speed : SpeedToLastFrame,
        });
    }

    /// <summary>An update without animations keeps the current ones.</summary>
    internal void Merge(Server_AnimState_Update update)
    {
        var before = creature.Animupdate;
        creature.Animupdate = update.Clone();
        if (update.Playlist.Count == 0 && before != null)
            creature.Animupdate.Playlist.Add(before.Playlist);
        var (x, y) = ((int)MathF.Round(update.ScaleX * 100), (int)MathF.Round(update.ScaleY * 100));
        SetScale(x, y, y);
    }

    internal void Merge(Server_Scale_Change_Ntf change)
    {
        if (change.TargetSize is { } size)
            SetScale(size.X, size.Y, size.Z);
    }

    internal void Merge(Server_Pos_Sync sync)
    {
        Set(creature.Prop.PropertyInt, ValueType.PropSpeed, sync.Speed, addNew: false);
        Set(creature.Prop.PropertyInt, ValueType.PropRotation, sync.Direction, addNew: false);
        MoveTo(sync.X, sync.Y, sync.Z);
    }

    /// <summary>Moves the object to a position in hundredths.</summary>
    internal void MoveTo(int x, int y, int z)
    {
        (Appear.X, Appear.Y, Appear.Z) = (x, y, z);
        Set(creature.Prop.PropertyInt, ValueType.PropPosX, x, addNew: true);
        Set(creature.Prop.PropertyInt, ValueType.PropPosY, y, addNew: true);
        Set(creature.Prop.PropertyInt, ValueType.PropPosZ, z, addNew: true);
        ReadProperties();
    }

    /// <summary>In hundredths.</summary>
    void SetScale(int x, int y, int z)
    {
        Set(creature.Prop.PropertyInt, ValueType.PropScaleX, x, addNew: true);
        Set(creature.Prop.PropertyInt, ValueType.PropScaleY, y, addNew: true);
        Set(creature.Prop.PropertyInt, ValueType.PropScaleZ, z, addNew: true);
    }

    static void Set(RepeatedField<Property_Info_int> properties, ValueType type, int value, bool addNew)
    {
        foreach (var property in properties)
        {
            if (property.Type != type)
                continue;
            property.Value = value;
            return;
        }
        if (addNew)
            properties.Add(new Property_Info_int { Type = type, Value = value });
    }

    void ReadProperties()
    {
        var position = Vector3.Zero;
        LightRange = 0;
        foreach (var property in creature.Prop.PropertyInt)
        {
            switch (property.Type)
            {
                case ValueType.PropPosX:
                    position.X = property.Value * 0.01f;
                    break;
                case ValueType.PropPosY:
                    position.Y = property.Value * 0.01f;
                    break;
                case ValueType.PropPosZ:
                    position.Z = property.Value * 0.01f;
                    break;
                case ValueType.PropLightRadius:
                    LightRange = property.Value;
                    break;
                case ValueType.PropCollisionType:
                    creature.CollidesType = property.Value;
                    break;
                case ValueType.PropCollisionMask:
                    creature.CollidesMask = property.Value;
                    break;
            }
        }
        Pos = position;
    }
}
