using Mono.Cecil;

namespace Weaver;

/// <summary>The class that holds the hooks of an assembly, one static field for each method.</summary>
/// <remarks>It is a class of its own, so that reading a hook runs no static constructor of the woven types.</remarks>
sealed class HookFields
{
    const string Name = "<Hooks>";
    const TypeAttributes StaticClass = TypeAttributes.Abstract | TypeAttributes.Sealed | TypeAttributes.BeforeFieldInit;

    readonly TypeDefinition holder;
    readonly TypeReference hook;

    public HookFields(ModuleDefinition module, TypeReference hook)
    {
        this.hook = hook;
        holder = new TypeDefinition("", Name, StaticClass, module.TypeSystem.Object);
        module.Types.Add(holder);
    }

    public static bool ExistIn(ModuleDefinition module) => module.GetType(Name) != null;

    public FieldDefinition Add()
    {
        var field = new FieldDefinition("hook" + holder.Fields.Count, FieldAttributes.Assembly | FieldAttributes.Static, hook);
        holder.Fields.Add(field);
        return field;
    }
}
