using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>Something that players can gather from: a tree, a stone, a bush.</summary>
sealed class ResourceNode(ResourceRecord record) : StaticEntity(new Vector2(record.X, record.Z))
{
    readonly string sprite = record.Is;
    readonly ResourceKind kind = ResourceKind.Of(record.Is);
    bool isFalling;

    public string Sprite => sprite;

    public ResourceKind Kind => kind;

    public ResourceRecord Record => record;

    /// <summary>The characters that have worked on the resource. All of them get what it gives.</summary>
    public HashSet<ulong> Workers { get; } = [];

    public override IReadOnlyList<Com_Actions> Actions => isFalling || kind.Action == Com_Actions.Invalid ? [] : [kind.Action];

    protected override string Figure => "things";

    public override float Radius => kind.Room / 100f;

    /// <summary>Plays the falling animation. From now on, nobody can gather from the resource.</summary>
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
