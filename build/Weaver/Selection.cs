using Mono.Cecil;

namespace Weaver;

/// <summary>Decides which methods of an assembly can be replaced.</summary>
static class Selection
{
    const int AllowsRefStruct = 0x20;

    public static IEnumerable<MethodDefinition> Of(ModuleDefinition module) =>
        module.GetTypes().Where(IsOpen).ToArray().SelectMany(type => type.Methods.Where(IsReplaceable));

    /// <summary>False for types that the compiler generates ('&lt;' in their name) or an attribute excludes, and types in them.</summary>
    static bool IsOpen(TypeDefinition type) =>
        !type.Name.StartsWith('<') && !HasAttribute(type, "Hooks.NotReplaceableAttribute")
        && (type.DeclaringType == null || IsOpen(type.DeclaringType));

    static bool IsReplaceable(MethodDefinition method) =>
        method.HasBody
        && !method.Name.StartsWith('<')
        && !(method.IsConstructor && (method.IsStatic || method.DeclaringType.IsValueType))
        && !method.ReturnType.WithoutModifiers().IsByReference
        && method.Parameters.Select(p => p.ParameterType).Append(method.ReturnType).All(FitsInObject);

    static bool FitsInObject(TypeReference type)
    {
        type = type.WithoutModifiers();
        if (type is ByReferenceType reference)
            type = reference.ElementType;
        return type switch
        {
            PointerType or FunctionPointerType => false,
            GenericParameter parameter => ((int)parameter.Attributes & AllowsRefStruct) == 0,
            ArrayType => true,
            _ when type.IsPrimitive || !type.IsValueType => true,
            _ => !HasAttribute(type.Resolve(), "System.Runtime.CompilerServices.IsByRefLikeAttribute"),
        };
    }

    static bool HasAttribute(TypeDefinition type, string name) =>
        type.HasCustomAttributes && type.CustomAttributes.Any(a => a.AttributeType.FullName == name);
}
