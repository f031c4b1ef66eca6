using Mono.Cecil;

namespace Weaver;

/// <summary>Decides which methods of an assembly can be replaced.</summary>
sealed class Selection(string projectFolder, string[] leftOut)
{
    const int AllowsRefStruct = 0x20;

    public IEnumerable<MethodDefinition> Of(ModuleDefinition module) =>
        module.GetTypes().Where(IsOpen).ToArray().SelectMany(type => type.Methods.Where(m => IsReplaceable(m) && !IsLeftOut(m)));

    /// <summary>Neither made by the compiler (their names begin with '&lt;') nor marked, nor nested in such a type.</summary>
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

    bool IsLeftOut(MethodDefinition method)
    {
        // What the compiler adds to a type has no source of its own.
        var sources = method.DeclaringType.Methods.Prepend(method).Select(SourceOf);
        if (leftOut.Length == 0 || sources.FirstOrDefault(s => s != null) is not { } file)
            return false;
        string relative = Path.GetRelativePath(projectFolder, file).Replace('\\', '/');
        return leftOut.Any(entry => relative == entry || relative.StartsWith(entry.TrimEnd('/') + '/', StringComparison.Ordinal));
    }

    static string? SourceOf(MethodDefinition method) => method.DebugInformation.SequencePoints.FirstOrDefault()?.Document.Url;
}
