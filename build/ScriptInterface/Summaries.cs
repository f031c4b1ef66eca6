using System.Reflection;
using System.Text.RegularExpressions;
using System.Xml.Linq;

namespace ScriptInterface;

/// <summary>Reads the comments of types and members from the compiler's XML files.</summary>
sealed partial class Summaries
{
    readonly Dictionary<string, XElement> members = [];

    public Summaries(IEnumerable<Assembly> assemblies)
    {
        foreach (string file in assemblies.Select(assembly => Path.ChangeExtension(assembly.Location, "xml")).Where(File.Exists))
        {
            foreach (var member in XDocument.Load(file).Descendants("member"))
                members[member.Attribute("name")!.Value] = member;
        }
    }

    public string Of(MemberInfo member) => Text(Find(member)?.Element("summary"));

    public string OfParameter(MemberInfo method, string? name) =>
        Text(Find(method)?.Elements("param").FirstOrDefault(element => element.Attribute("name")?.Value == name));

    public string OfResult(MemberInfo method) => Text(Find(method)?.Element("returns"));

    XElement? Find(MemberInfo member) => members.GetValueOrDefault(Id(member));

    static string Text(XElement? element) =>
        element == null ? "" : Whitespace().Replace(string.Concat(element.Nodes().Select(Text)), " ").Trim();

    static string Text(XNode node) => node switch
    {
        XText text => text.Value,
        XElement { HasAttributes: true } reference when !reference.Nodes().Any() => LastName(reference.FirstAttribute!.Value),
        XElement inner => string.Concat(inner.Nodes().Select(Text)),
        _ => "",
    };

    /// <summary>Converts "M:Game.Unit.Hit(System.Int32)" to "Hit".</summary>
    static string LastName(string id) => id.Split('(')[0].Split('.', ':')[^1].Split('`')[0];

    /// <summary>The member's name in the XML files, such as "M:Game.Unit.Hit(System.Int32)".</summary>
    static string Id(MemberInfo member) => member switch
    {
        Type type => $"T:{Name(type)}",
        MethodBase method => $"M:{Name(WithoutTypeArguments(method.DeclaringType!))}.{method.Name.Replace('.', '#')}{Parameters(method)}",
        PropertyInfo => $"P:{Name(WithoutTypeArguments(member.DeclaringType!))}.{member.Name}",
        EventInfo => $"E:{Name(WithoutTypeArguments(member.DeclaringType!))}.{member.Name}",
        _ => $"F:{Name(WithoutTypeArguments(member.DeclaringType!))}.{member.Name}",
    };

    static Type WithoutTypeArguments(Type type) => type.IsConstructedGenericType ? type.GetGenericTypeDefinition() : type;

    static string Parameters(MethodBase method)
    {
        string arity = method.IsGenericMethod ? $"``{method.GetGenericArguments().Length}" : "";
        var parameters = method.GetParameters();
        return parameters.Length == 0 ? arity : $"{arity}({string.Join(',', parameters.Select(p => Name(p.ParameterType)))})";
    }

    static string Name(Type type)
    {
        if (type.IsByRef)
            return Name(type.GetElementType()!) + "@";
        if (type.IsArray)
            return Name(type.GetElementType()!) + "[]";
        if (type.IsGenericParameter)
            return (type.DeclaringMethod == null ? "`" : "``") + type.GenericParameterPosition;
        string name = (type.FullName ?? $"{type.Namespace}.{type.Name}").Split('[')[0].Replace('+', '.');
        return type.IsConstructedGenericType
            ? $"{name.Split('`')[0]}{{{string.Join(',', type.GetGenericArguments().Select(Name))}}}"
            : name;
    }

    [GeneratedRegex(@"\s+")]
    private static partial Regex Whitespace();
}
