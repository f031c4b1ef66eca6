using Tovrin;
using Property = Tovrin.ValueType;

namespace Servers;

/// <summary>How clients draw a character.</summary>
static class CharacterAppearance
{
    public const string Prefab = "halvek";

    /// <summary>The client's code for entities that are players.</summary>
    const int PlayerType = 1;

    /// <summary>The client's code for figures that are drawn from four sides.</summary>
    public const int FromFourSides = 1;

    /// <summary>Players and peaceful animals are on the same side: the attack button doesn't choose them by itself.</summary>
    public const int PeacefulCamp = 1;

    /// <summary>The color of hair if the player hasn't chosen one.</summary>
    static readonly AvatarColor brownHair = new() { Part = 1, R = 112, G = 66, B = 40 };

    public static Common_Creature Of(Role_Base_Info card, uint id) => new()
    {
        UserId = (long)card.RoleId,
        Name = card.Name,
        Type = PlayerType,
        UserObjId = id,
        Prefab = Prefab,
        PhysicsRange = 50,
        CollidesType = (int)Collision_Type.Characters,
        Prop = new Server_Prop
        {
            ObjId = id,
            Avatar = AvatarOf(card),
            PropertyInt =
            {
                Value(Property.PropShadowsize, 200),
                Value(Property.PropFaced, FromFourSides),
                Value(Property.PropFightCamp, PeacefulCamp),
            },
        },
        Animupdate = new Server_AnimState_Update { ObjId = id, Build = "player_nude", ScaleX = 1, ScaleY = 1 },
    };

    public static Server_Prop_Change Change(Entity entity, params ReadOnlySpan<(Property Property, int Value)> values)
    {
        var change = new Server_Prop_Change { Prop = new Server_Prop { ObjId = entity.Id } };
        foreach (var (property, value) in values)
            change.Prop.PropertyInt.Add(Value(property, value));
        return change;
    }

    /// <summary>The properties of a light, or those that turn it off.</summary>
    public static IEnumerable<Property_Info_int> Light(Lamp? lamp)
    {
        lamp ??= new Lamp(0);
        yield return Value(Property.PropLightRadius, lamp.Reach);
        yield return Value(Property.PropRadius, lamp.Reach);
        yield return Value(Property.PropFalloff, lamp.Falloff);
        yield return Value(Property.PropIntensity, lamp.Intensity);
        yield return Value(Property.PropColour, lamp.Colour);
    }

    public static Property_Info_int Value(Property property, int value) => new() { Type = property, Value = value };

    /// <summary>
    /// The clothes from the character's creation. Their ids begin with the number of their slot: hats have 61, 62 and so on.
    /// </summary>
    static Avatar AvatarOf(Role_Base_Info card)
    {
        var look = new Avatar { ModId = card.ModId, Avatarcolor = { brownHair, card.Avatarcolor } };
        foreach (var worn in card.Avatarstate.Where(part => part.State))
            look.Avatarlist.Add(new AvatarSkin { Part = (uint)worn.SkinId / 10, Value = (uint)worn.SkinId });
        return look;
    }
}

/// <summary>A light. The default values are those of a fire. All values except the colour are in hundredths.</summary>
/// <param name="Reach">The radius.</param>
/// <param name="Colour">Red, green and blue, one byte each.</param>
/// <param name="Falloff">Higher values make the bright middle smaller.</param>
sealed record Lamp(int Reach, int Colour = 0xFFC98A, int Falloff = 167, int Intensity = 75);
