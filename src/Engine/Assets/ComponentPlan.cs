using System.Collections;
using System.Text.Json;
using Engine.Graphics;
using Engine.Scenes;

namespace Engine.Assets;

/// <summary>Creates a component of a template from its type and the values of its properties.</summary>
sealed class ComponentPlan
{
    static readonly Type[] assetTypes =
        [typeof(Texture), typeof(Sprite), typeof(SpriteAtlas), typeof(Material), typeof(ObjectTemplate), typeof(DataAsset)];

    /// <summary>Makes <see cref="TreeCopy.MapReferences"/> copy only lists, so that components don't share them.</summary>
    static readonly Dictionary<object, object> noCopies = [];

    readonly Type type;
    readonly List<(Setting Setting, object? Value)> values = [];
    readonly List<(Setting Setting, Type Asset, object Names)> references = [];

    /// <summary>References to other components of the template, by the name of their object.</summary>
    readonly List<(Setting Setting, string Owner)> links = [];

    public ComponentPlan(string name, Dictionary<string, JsonElement> settings, AssetParts parts)
    {
        type = ComponentTypes.Find(name) ?? throw new AssetException($"there is no component \"{name}\"", name);
        foreach (var (member, value) in settings)
        {
            var setting = Setting.Of(type).FirstOrDefault(candidate => candidate.Name == member)
                ?? throw new AssetException($"{name} has no setting \"{member}\"", member);
            Read(setting, value, parts);
        }
    }

    /// <summary>Sets the references to assets after they were loaded.</summary>
    public void Finish(AssetParts parts)
    {
        foreach (var (setting, asset, names) in references)
        {
            if (names is string name)
            {
                values.Add((setting, parts.Get(name, asset)));
                continue;
            }
            var list = (IList)Activator.CreateInstance(setting.Type)!;
            foreach (string element in (string[])names)
                list.Add(parts.Get(element, asset));
            values.Add((setting, list));
        }
        references.Clear();
    }

    /// <summary>Creates the component without its settings, and without calling its OnWake.</summary>
    public Component Create(SceneObject owner)
    {
        var component = (Component)Activator.CreateInstance(type)!;
        owner.Attach(component);
        return component;
    }

    /// <summary>Applies the settings after all components were created, because some settings need other components.</summary>
    public void Apply(Component component, IEnumerable<Component> all)
    {
        foreach (var (setting, value) in values)
            setting.Set(component, TreeCopy.MapReferences(value, noCopies));
        foreach (var (setting, owner) in links)
        {
            var target = all.FirstOrDefault(other => other.Object.Name == owner && setting.Type.IsInstanceOfType(other));
            if (target == null)
                Log.Error($"{type.Name}.{setting.Name}: the template has no {setting.Type.Name} on an object \"{owner}\"");
            setting.Set(component, target);
        }
    }

    void Read(Setting setting, JsonElement value, AssetParts parts)
    {
        if (setting.Type.IsSubclassOf(typeof(Component)))
        {
            links.Add((setting, (string?)AssetJson.Read(value, typeof(string), setting.Name) ?? ""));
            return;
        }
        bool isList = setting.Type.IsGenericType && setting.Type.GetGenericTypeDefinition() == typeof(List<>);
        var asset = isList ? setting.Type.GetGenericArguments()[0] : setting.Type;
        if (!assetTypes.Contains(asset) || value.ValueKind == JsonValueKind.Null)
        {
            values.Add((setting, AssetJson.Read(value, setting.Type, setting.Name)));
            return;
        }
        object names = AssetJson.Read(value, isList ? typeof(string[]) : typeof(string), setting.Name)!;
        foreach (string name in names as string[] ?? [(string)names])
            parts.Add(name);
        references.Add((setting, asset, names));
    }
}
