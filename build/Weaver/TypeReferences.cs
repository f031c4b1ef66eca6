using Mono.Cecil;

namespace Weaver;

static class TypeReferences
{
    /// <summary>The type itself: "in" parameters and "init" accessors wrap theirs in a modifier.</summary>
    public static TypeReference WithoutModifiers(this TypeReference type)
    {
        while (type is IModifierType modified)
            type = modified.ElementType;
        return type;
    }
}
