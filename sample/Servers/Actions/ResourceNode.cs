using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>Something that players can gather from: a tree, a stone, a bush.</summary>
sealed class ResourceNode(string sprite, Vector2 position) : StaticEntity(position)
{
    readonly ResourceKind kind = ResourceKind.Of(sprite);
    bool isFalling;

    public string Sprite => sprite;

    public ResourceKind Kind => kind;

    /// <summary>Null if nobody has used it.</summary>
    public ResourceRecord? Record { get; set; }

    public override IReadOnlyList<Com_Actions> Actions => isFalling || kind.Action == Com_Actions.Invalid ? [] : [kind.Action];

    protected override string Figure => "things";

    public override float Radius => kind.Room / 100f;

    /// <summary>Plays the fall. From now on, nobody can use it.</summary>
    public void Fall()
    {
        isFalling = true;
        PlayAnimation(sprite + "-fall");
        BroadcastToOthers(ServerMessageID.ServerActionsChange, new Server_Actions_Change { ObjId = Id });
    }

    protected override void Describe(Common_Creature creature)
    {
        (creature.Prefab, creature.Animname, creature.PhysicsRange) = (kind.Name, sprite, kind.Room);
        (creature.CollidesType, creature.CollidesMask) = ((int)Collision_Type.Obstacles, (int)Collision_Type.Characters);
    }
}
