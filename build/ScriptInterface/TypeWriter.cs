using System.Reflection;
using System.Runtime.CompilerServices;
using Engine.Scripting;
using Google.Protobuf;

namespace ScriptInterface;

/// <summary>
/// Writes two Lua classes for each type: one for its objects, such as <c>Unit</c>, and one for its static members, such as <c>CS.Unit</c>.
/// </summary>
sealed class TypeWriter(TextWriter file, ExportedTypes types, Summaries summaries)
{
    const BindingFlags Instance = BindingFlags.Public | BindingFlags.Instance;
    const BindingFlags Static = BindingFlags.Public | BindingFlags.Static | BindingFlags.FlattenHierarchy;

    readonly LuaTypes lua = new(types);

    public void Write(IEnumerable<Type> all)
    {
        foreach (var type in all)
            Write(type);
    }

    void Write(Type type)
    {
        string name = lua.NameOf(type);
        if (type.IsEnum)
            Declare($"---@alias {name} integer", type);
        else
            WriteObjects(type, name);
        WriteType(type, name);
        Write(type.GetNestedTypes().Where(types.Contains).Where(nested => !nested.IsSubclassOf(typeof(MulticastDelegate))));
    }

    void WriteObjects(Type type, string name)
    {
        string generic = type.IsGenericTypeDefinition ? $"<{string.Join(", ", type.GetGenericArguments().Select(t => t.Name))}>" : "";
        string parent = Parent(type) is { } above ? ": " + lua.Of(above) : "";
        Declare($"---@class {name}{generic}{parent}", type);
        var members = OwnMembers(type, Instance);
        WriteFields(members);
        var indexer = members.OfType<MethodInfo>().FirstOrDefault(method =>
            method.Name == "get_Item" && method.GetParameters().Length == 1);
        if (indexer != null)
            file.WriteLine($"---@field [{lua.Of(indexer.GetParameters()[0].ParameterType)}] {lua.Of(indexer.ReturnType)}");
        WriteMethods(members, name, "local object = {}", "object:");
    }

    /// <summary>Static members, constants and constructors.</summary>
    void WriteType(Type type, string name)
    {
        string parent = Parent(type) is { } above ? ": CS." + lua.NameOf(Definition(above)) : "";
        Declare($"---@class CS.{name}{parent}", type);
        var members = OwnMembers(type, Static);
        WriteFields(members);
        if (!type.IsAbstract && !type.IsEnum)
        {
            foreach (var constructor in type.GetConstructors())
                file.WriteLine($"---@overload {lua.Function(constructor)}: {name}");
            if (type.IsValueType)
                file.WriteLine($"---@overload fun(): {name}");
        }
        WriteMethods(members, self: "", $"CS.{name} = {{}}", $"CS.{name}.");
        WriteExtensions(members.OfType<MethodInfo>().Where(method => method.IsDefined(typeof(ExtensionAttribute))));
    }

    /// <summary>Writes extension methods as methods of the type that they extend, without their first parameter.</summary>
    void WriteExtensions(IEnumerable<MethodInfo> methods)
    {
        foreach (var group in methods.GroupBy(method => lua.Of(method.GetParameters()[0].ParameterType)))
        {
            if (group.Key is "any" or "string" or "number" or "table" || group.Key.Contains('<'))
                continue;
            file.WriteLine($"---@class {group.Key}");
            WriteMethods([.. group], group.Key, "local object = {}", "object:", skipped: 1);
        }
    }

    void WriteFields(MemberInfo[] members)
    {
        foreach (var member in members)
        {
            var type = (member as PropertyInfo)?.PropertyType ?? (member as FieldInfo)?.FieldType;
            if (type == null || member is PropertyInfo property && property.GetIndexParameters().Length > 0)
                continue;
            string name = LuaTypes.Keywords.Contains(member.Name) ? $"['{member.Name}']" : member.Name;
            file.WriteLine($"---@field {name} {lua.Of(type)} {summaries.Of(member)}".TrimEnd());
        }
    }

    /// <param name="self">The class of the object. Empty for static methods.</param>
    /// <param name="skipped">The number of leading parameters to omit.</param>
    void WriteMethods(MemberInfo[] members, string self, string table, string prefix, int skipped = 0)
    {
        // Use a block for each class, because Lua limits the number of local variables.
        file.WriteLine($"do {table}");
        foreach (var overloads in members.OfType<MethodInfo>().Where(IsCallable).GroupBy(method => method.Name))
        {
            if (LuaTypes.Keywords.Contains(overloads.Key))
                continue;
            MethodInfo[] longestFirst = [.. overloads.OrderByDescending(method => method.GetParameters().Length)];
            WriteMethod(longestFirst[0], skipped);

            // An extension method already has the object as its first parameter.
            foreach (var other in longestFirst[1..])
                file.WriteLine($"---@overload {lua.Function(other, skipped > 0 ? "" : self)}");
            string[] parameters = [.. Parameters(longestFirst[0], skipped).Select(parameter => parameter.Name.TrimEnd('?'))];
            file.WriteLine($"function {prefix}{overloads.Key}({string.Join(", ", parameters)}) end");
        }
        file.WriteLine("end\n");
    }

    void WriteMethod(MethodInfo method, int skipped)
    {
        WriteComment(summaries.Of(method));
        foreach (var (name, type, about) in Parameters(method, skipped))
            file.WriteLine($"---@param {name} {type} {about}".TrimEnd());
        foreach (var (type, name) in LuaTypes.Results(method))
            file.WriteLine($"---@return {lua.Of(type)} {(name == "" ? "# " + summaries.OfResult(method) : name)}".TrimEnd('#', ' '));
    }

    /// <summary>Generic methods get their type argument first.</summary>
    IEnumerable<(string Name, string Type, string About)> Parameters(MethodInfo method, int skipped)
    {
        if (method.IsGenericMethodDefinition)
            yield return ("type", "table", "");
        foreach (var parameter in LuaTypes.Inputs(method).Skip(skipped))
        {
            var type = parameter.ParameterType;
            bool isParams = parameter.IsDefined(typeof(ParamArrayAttribute));
            yield return (LuaTypes.NameOf(parameter), lua.Of(isParams ? type.GetElementType()! : type),
                summaries.OfParameter(method, parameter.Name));
        }
    }

    void Declare(string line, Type type)
    {
        WriteComment(summaries.Of(type));
        file.WriteLine(line);
    }

    void WriteComment(string text)
    {
        if (text != "")
            file.WriteLine("---" + text);
    }

    /// <summary>The nearest exported base class, or the exported interface that an interface extends.</summary>
    Type? Parent(Type type)
    {
        var parent = type.IsInterface ? type.GetInterfaces().FirstOrDefault(types.Contains) : type.BaseType;
        while (parent != null && !types.Contains(parent))
            parent = parent.BaseType;
        return parent == typeof(object) || parent == typeof(ValueType) ? null : parent;
    }

    /// <summary>The members that the parent doesn't have.</summary>
    MemberInfo[] OwnMembers(Type type, BindingFlags which)
    {
        var parent = Parent(type);
        return
        [
            .. from member in type.GetMembers(which)
               where member.DeclaringType != typeof(object) && member.DeclaringType != typeof(Enum)
               where parent == null || !Definition(member.DeclaringType!).IsAssignableFrom(Definition(parent))
               where member is not FieldInfo { IsSpecialName: true } && ExportedTypes.IsSupported(member)
               orderby member.Name, member.MetadataToken
               select member,
        ];
    }

    static Type Definition(Type type) => type.IsConstructedGenericType ? type.GetGenericTypeDefinition() : type;

    /// <summary>Whether scripts can call the method. They can also call the accessors of events, but no methods of messages.</summary>
    static bool IsCallable(MethodInfo method) =>
        (!method.IsSpecialName || method.Name is "get_Item" or "set_Item"
            || method.Name.StartsWith("add_") || method.Name.StartsWith("remove_"))
        && method.GetGenericArguments().Length < 2 && !method.IsDefined(typeof(CompilerGeneratedAttribute))
        && method.GetBaseDefinition().DeclaringType != typeof(object)
        && !typeof(IMessage).IsAssignableFrom(method.DeclaringType);
}
