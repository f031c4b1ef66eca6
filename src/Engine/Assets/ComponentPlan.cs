using System.Collections;
using System.Text.Json;
using Engine.Graphics;
using Engine.Scenes;

namespace Engine.Assets;

/// <summary>A component that a template will make again and again: its type, and the values of its settings.</summary>
sealed class ComponentPlan
{
    static readonly Type[] assetTypes =
        [typeof(Texture), typeof(Sprite), typeof(SpriteAtlas), typeof(Material), typeof(ObjectTemplate), typeof(DataAsset)];
    static readonly Dictionary<object, object> nothing = [];

    readonly Type type;
    readonly List<(Setting Setting, object? Value)> values = [];
    readonly List<(Setting Setting, Type Asset, object Names)> references = [];

    public ComponentPlan(string name, Dictionary<string, JsonElement> settings, AssetParts parts)
    {
        type = ComponentTypes.Find(name) ?? throw new AssetException($"there is no component \"{name}\"", name);
        foreach (var (member, value) in settings)
        {
            var setting = Setting.Of(type).FirstOrDefault(known => known.Name == member)
                ?? throw new AssetException($"{name} has no setting \"{member}\"", member);
            Read(setting, value, parts);
        }
    }

    /// <summary>Puts the assets in their places, once they are loaded.</summary>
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
            foreach (string one in (string[])names)
                list.Add(parts.Get(one, asset));
            values.Add((setting, list));
        }
        references.Clear();
    }

    /// <summary>The component, not yet awake.</summary>
    public Component Make(SceneObject owner)
    {
        var component = (Component)Activator.CreateInstance(type)!;
        owner.Attach(component);
        foreach (var (setting, value) in values)
            setting.Set(component, TreeCopy.MapReferences(value, nothing));
        return component;
    }

    void Read(Setting setting, JsonElement value, AssetParts parts)
    {
        bool many = setting.Type.IsGenericType && setting.Type.GetGenericTypeDefinition() == typeof(List<>);
        var asset = many ? setting.Type.GetGenericArguments()[0] : setting.Type;
        if (!assetTypes.Contains(asset) || value.ValueKind == JsonValueKind.Null)
        {
            values.Add((setting, AssetJson.Read(value, setting.Type, setting.Name)));
            return;
        }
        object names = AssetJson.Read(value, many ? typeof(string[]) : typeof(string), setting.Name)!;
        foreach (string name in names as string[] ?? [(string)names])
            parts.Add(name);
        references.Add((setting, asset, names));
    }
}
