using Mono.Cecil;

namespace Game.Tests;

/// <summary>The client's folders are in layers. Each may only use folders in its own layer and in lower ones.</summary>
public sealed class LayerTests
{
    static readonly string[][] layers =
    [
        ["core"],
        ["net", "config", "assets", "script"],
        ["ui", "anim", "platform", "protocol", "launcher", "community"],
        ["units", "world", "fx"],
        ["player", "login", "inventory", "home", "quests", "social", "roguelike"],
        ["app"],
    ];

    /// <summary>The exceptions, and the reasons for them.</summary>
    static readonly HashSet<string> exceptions =
    [
        "ui uses SoundManager of fx", // Windows play sounds from the same banks as the world.
        "units uses PlayerSelf of player", // The player's own character is also a unit.
        "units uses InventoryContainer of inventory", // Units have bags and weapons.
        "units uses InventoryItem of inventory",
        "units uses ResweaponListImp of inventory",
        "world uses ConditionFactory of quests", // The tables contain the conditions for removing air walls.
    ];

    readonly ModuleDefinition client = ReadClient();

    [Fact]
    public void Folder_UsesOnlyItsOwnAndLowerLayers()
    {
        // All folders may use the game's managers and events.
        var game = client.GetType("Game.GameApp");
        var managers = game.Properties.Select(property => property.PropertyType.FullName).Append(game.FullName)
            .Append(typeof(GameEvents).FullName!).ToHashSet();

        // A partial class in several folders belongs to the lowest one.
        var folders = client.GetTypes().GroupBy(Outermost).ToDictionary(
            group => group.Key, group => group.SelectMany(type => type.Methods).Select(FolderOf).OfType<string>().MinBy(LayerOf));
        var violations = new SortedSet<string>();
        foreach (var method in client.GetTypes().SelectMany(type => type.Methods).Where(method => method.HasBody))
        {
            if (FolderOf(method) is not { } from)
                continue;
            foreach (var instruction in method.Body.Instructions)
            {
                var used = (instruction.Operand as MemberReference)?.Resolve() as IMemberDefinition;
                var type = used as TypeDefinition ?? used?.DeclaringType;
                if (type?.Module != client || managers.Contains(Outermost(type).FullName))
                    continue;
                string? to = (used as MethodDefinition is { } called ? FolderOf(called) : null) ?? folders[Outermost(type)];
                if (LayerOf(to) > LayerOf(from))
                    violations.Add($"{from} uses {Outermost(type).Name} of {to}");
            }
        }
        string errors = string.Join('\n', violations.Except(exceptions).Concat(exceptions.Except(violations).Select(static use => $"no longer: {use}")));
        Assert.True(errors.Length == 0, errors);
    }

    static ModuleDefinition ReadClient()
    {
        var resolver = new DefaultAssemblyResolver();
        resolver.AddSearchDirectory(AppContext.BaseDirectory);
        resolver.AddSearchDirectory(Path.GetDirectoryName(typeof(object).Assembly.Location));
        return ModuleDefinition.ReadModule(
            typeof(GameApp).Assembly.Location, new ReaderParameters { ReadSymbols = true, AssemblyResolver = resolver });
    }

    static TypeDefinition Outermost(TypeDefinition type) => type.DeclaringType is { } outer ? Outermost(outer) : type;

    /// <summary>The folder of a method's source file; null if the method is generated.</summary>
    static string? FolderOf(MethodDefinition method)
    {
        const string Client = "src/Client/";
        string? file = method.DebugInformation.SequencePoints.FirstOrDefault()?.Document.Url;
        int start = file?.IndexOf(Client, StringComparison.Ordinal) ?? -1;
        return start < 0 ? null : file![(start + Client.Length)..].Split('/')[0];
    }

    static int LayerOf(string? folder) => Array.FindIndex(layers, layer => layer.Contains(folder));
}
