using Mono.Cecil;

namespace Weaver;

/// <summary>Generates the static fields for the hooks of an assembly, one for each method.</summary>
/// <remarks>They are in separate classes, so that reading a hook doesn't run the static constructor of the method's class.</remarks>
sealed class HookFields
{
    const string Name = "<Hooks>";

    /// <summary>A single class with all fields would take milliseconds to load.</summary>
    const int MaxFields = 500;

    const TypeAttributes StaticClass = TypeAttributes.Abstract | TypeAttributes.Sealed | TypeAttributes.BeforeFieldInit;

    readonly ModuleDefinition module;
    readonly TypeReference hook;
    TypeDefinition currentClass;

    public HookFields(ModuleDefinition module, TypeReference hook)
    {
        this.module = module;
        this.hook = hook;
        currentClass = AddClass();
    }

    public static bool ExistIn(ModuleDefinition module) => module.Types.Any(type => type.Name.StartsWith(Name));

    public FieldDefinition Add()
    {
        if (currentClass.Fields.Count == MaxFields)
            currentClass = AddClass();
        var field = new FieldDefinition("hook" + currentClass.Fields.Count, FieldAttributes.Assembly | FieldAttributes.Static, hook);
        currentClass.Fields.Add(field);
        return field;
    }

    TypeDefinition AddClass()
    {
        var added = new TypeDefinition("", Name + module.Types.Count, StaticClass, module.TypeSystem.Object);
        module.Types.Add(added);
        return added;
    }
}
