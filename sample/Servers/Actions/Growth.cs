using System.Numerics;
using Tovrin;
using Property = Tovrin.ValueType;

namespace Servers;

/// <summary>Something on the ground that players work on: a tree, a stone, a bush.</summary>
/// <param name="picture">As it is on the map, and will be again after a while.</param>
sealed class Growth(string picture, Vector2 place) : FixedThing(place)
{
    /// <summary>The client's figure that has all their pictures.</summary>
    const string Figure = "things";

    /// <summary>As the client has it now.</summary>
    public string Picture { get; set; } = picture;

    public GrowthKind Kind => GrowthKind.Of(Picture);

    public override void Show(Player viewer, double now) => viewer.Send(ServerMessageID.ServerCreatureAppear, Describe());

    Server_Creature_Appear Describe()
    {
        var (x, z) = ((int)MathF.Round(Place.X * 100), (int)MathF.Round(Place.Y * 100));
        var kind = Kind;
        return new Server_Creature_Appear
        {
            X = x,
            Z = z,
            Creature = new Common_Creature
            {
                UserObjId = Number,
                Prefab = kind.Name,
                Build = Figure,
                Bank = Figure,
                Animname = Picture,
                PhysicsRange = kind.Room,
                CollidesType = (int)Collision_Type.Obstacles,
                CollidesMask = (int)Collision_Type.Characters,
                Actions = { kind.Action },
                Prop = new Server_Prop
                {
                    ObjId = Number,
                    PropertyInt = { Figures.Value(Property.PropPosX, x), Figures.Value(Property.PropPosZ, z) },
                },
            },
        };
    }
}
