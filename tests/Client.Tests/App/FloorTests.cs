using Mono.Cecil;

namespace Game.Tests;

/// <summary>The client's folders are the floors of a house: each may use what is on its own floor and below.</summary>
public sealed class FloorTests
{
    static readonly string[][] floors =
    [
        ["core"],
        ["net", "config", "assets", "script"],
        ["ui", "anim", "platform", "protocol", "launcher", "community"],
        ["units", "world", "fx"],
        ["player", "login", "inventory", "home", "quests", "social", "roguelike"],
        ["app"],
    ];

    /// <summary>What may stay as it is, and why.</summary>
    static readonly HashSet<string> known =
    [
        "ui uses SoundManager of fx", // Windows are heard, with sounds from the same banks as the world's.
        "units uses PlayerSelf of player", // The player's own unit is one of them.
        "units uses InventoryContainer of inventory", // A unit carries bags, and holds a weapon.
        "units uses InventoryItem of inventory",
        "units uses ResweaponListImp of inventory",
        "world uses ConditionFactory of quests", // The tables say under which condition a wall of air falls.
    ];

    readonly ModuleDefinition client = ReadClient();

    [Fact]
    public void UsesPointDown()
    {
        // Everybody may ask the game for its managers, and raise and hear its events.
        var game = client.GetType("Game.GameApp");
        var managers = game.Properties.Select(property => property.PropertyType.FullName).Append(game.FullName)
            .Append(typeof(GameEvents).FullName!).ToHashSet();

        // A class with pieces in several folders belongs to the lowest.
        var homes = client.GetTypes().GroupBy(Outermost).ToDictionary(
            group => group.Key, group => group.SelectMany(type => type.Methods).Select(FolderOf).OfType<string>().MinBy(FloorOf));
        var up = new SortedSet<string>();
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
                string? to = (used as MethodDefinition is { } called ? FolderOf(called) : null) ?? homes[Outermost(type)];
                if (FloorOf(to) > FloorOf(from))
                    up.Add($"{from} uses {Outermost(type).Name} of {to}");
            }
        }
        string wrong = string.Join('\n', up.Except(known).Concat(known.Except(up).Select(static use => $"no longer: {use}")));
        Assert.True(wrong.Length == 0, wrong);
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

    /// <summary>The folder in which a method is written; none when the build has made it.</summary>
    static string? FolderOf(MethodDefinition method)
    {
        const string Client = "src/Client/";
        string? file = method.DebugInformation.SequencePoints.FirstOrDefault()?.Document.Url;
        int start = file?.IndexOf(Client, StringComparison.Ordinal) ?? -1;
        return start < 0 ? null : file![(start + Client.Length)..].Split('/')[0];
    }

    static int FloorOf(string? folder) => Array.FindIndex(floors, floor => floor.Contains(folder));
}
