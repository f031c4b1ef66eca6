using Mono.Cecil;

namespace Weaver;

/// <summary>The classes that hold the hooks of an assembly, one static field for each method.</summary>
/// <remarks>They are classes of their own, so that reading a hook runs no static constructor of the woven types.</remarks>
sealed class HookFields
{
    const string Name = "<Hooks>";

    /// <summary>A class with the fields of all methods would take milliseconds to load with the first of them.</summary>
    const int MostInClass = 500;

    const TypeAttributes StaticClass = TypeAttributes.Abstract | TypeAttributes.Sealed | TypeAttributes.BeforeFieldInit;

    readonly ModuleDefinition module;
    readonly TypeReference hook;
    TypeDefinition holder;

    public HookFields(ModuleDefinition module, TypeReference hook)
    {
        this.module = module;
        this.hook = hook;
        holder = AddClass();
    }

    public static bool ExistIn(ModuleDefinition module) => module.Types.Any(type => type.Name.StartsWith(Name));

    public FieldDefinition Add()
    {
        if (holder.Fields.Count == MostInClass)
            holder = AddClass();
        var field = new FieldDefinition("hook" + holder.Fields.Count, FieldAttributes.Assembly | FieldAttributes.Static, hook);
        holder.Fields.Add(field);
        return field;
    }

    TypeDefinition AddClass()
    {
        var added = new TypeDefinition("", Name + module.Types.Count, StaticClass, module.TypeSystem.Object);
        module.Types.Add(added);
        return added;
    }
}
