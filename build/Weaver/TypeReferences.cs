using Mono.Cecil;

namespace Weaver;

static class TypeReferences
{
    /// <summary>Removes the modifiers that "in" parameters and "init" accessors add.</summary>
    public static TypeReference WithoutModifiers(this TypeReference type)
    {
        while (type is IModifierType modified)
            type = modified.ElementType;
        return type;
    }
}
