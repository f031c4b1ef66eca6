using PallixResource;

namespace Packer.Rules;

/// <summary>What players can build at home, and the land there, as clients need them.</summary>
sealed class HomeRules(RuleFolder rules)
{
    /// <summary>The pages of the window for building, by their numbers in the tables.</summary>
    public static readonly string[] Pages = ["", "plants", "walls", "things", "floors", "houses"];

    /// <summary>The figure with all small things. Clients know each of its drawings by the name of the structure.</summary>
    const string Things = "things";

    /// <summary>The client's text that says how much faster a fertilized plant grows.</summary>
    const int FertilizedText = 400521;

    readonly ItemRules items = new(rules);
    readonly Land land = rules.Read<Land>("areas");
    readonly Dictionary<string, Structure> structures = rules.Read<Dictionary<string, Structure>>("structures");
    readonly Dictionary<string, Floor> floors = rules.Read<Dictionary<string, Floor>>("floors");

    IEnumerable<(string Name, Structure Plan)> Plans =>
        from structure in structures where structure.Value.Id != 0 orderby structure.Value.Id select (structure.Key, structure.Value);

    public IEnumerable<Reshomestructure> Costs() =>
        from row in
            (from plan in Plans select new Reshomestructure
            {
                ID = plan.Plan.Id, Structurename = plan.Name, Material = items.Write(plan.Plan.Needs),
                MinSpacing = plan.Plan.Space / 100f, Buildfx = plan.Plan.Tab == "houses" ? "level2" : "",
                Homelevel = plan.Plan.Level, Blueprint = plan.Plan.Lesson,
            })
            .Concat(from floor in floors select new Reshomestructure
            {
                ID = floor.Value.Id, Structurename = floor.Key, Material = items.Write(floor.Value.Needs),
            })
        orderby row.ID select row;

    public IEnumerable<Reshomestructure_global> Looks() =>
        from row in
            Plans.Select(plan => LookOf(plan.Name, plan.Plan))
            .Concat(from floor in floors select new Reshomestructure_global
            {
                ID = floor.Value.Id, Structure = floor.Key, Tab = Array.IndexOf(Pages, "floors"), Build = floor.Value.Figure ?? floor.Key,
                Listpicture = floor.Key,
            })
        orderby row.ID select row;

    public IEnumerable<Reshomestructurelevel> Upgrades() =>
        from plan in Plans where plan.Plan.Next != "" select new Reshomestructurelevel
        {
            ID = plan.Plan.Id, Structure = plan.Name, Level = LevelOf(plan.Name), NextStructure = structures[plan.Plan.Next].Id,
            Need = items.Write(plan.Plan.Price), Tab = 4, Anim = "level1",
        };

    /// <summary>Things that stand at home, and whether players can use them.</summary>
    public IEnumerable<Resdecoration> Decorations() =>
        from plan in Plans where plan.Plan is { Tab: "things" } or { Yield.Once: false } select new Resdecoration
        {
            ID = plan.Plan.Id, PrefabName = plan.Name, NameDisplay = 1, Interaction = plan.Plan.Actions == null ? 0 : 1,
        };

    public IEnumerable<Reshome_interactive_building> Seats() =>
        structures.Where(structure => structure.Value.Seats > 0).Select((structure, index) => new Reshome_interactive_building
        {
            ID = index + 1, Prefab = structure.Key, Capacity = structure.Value.Seats,
            Symbols = string.Join(',', Enumerable.Range(1, structure.Value.Seats).Select(seat => $"seat{seat}")),
        });

    public IEnumerable<ResHomeStructureAvatar> Skins() =>
        from structure in structures from look in structure.Value.Looks ?? [] orderby look.Value select new ResHomeStructureAvatar
        {
            ID = look.Value, Avatar = look.Key, HomeStructure = structure.Key,
        };

    public IEnumerable<Reshomeresource> Plants() =>
        from plan in Plans where plan.Plan.Yield is { Once: true } let main = plan.Plan.Yield!.Goods.First() select new Reshomeresource
        {
            ID = plan.Plan.Id, Prefab = plan.Name, AccelerateIcon = items[main.Key].Icon ?? main.Key, TextidTitle = FertilizedText,
        };

    public IEnumerable<Reshomelevel> Levels() => rules.Read<HomeLevel[]>("homelevels").Select((level, index) => new Reshomelevel
    {
        Level = index + 2, NeedItem = items.Write(level.Price), NeedBuilding = level.House,
    }).Prepend(new Reshomelevel { Level = 1 });

    public IEnumerable<Reshomeareaopen> LandPrices()
    {
        for (int square = 1; square <= land.Across * land.Across; square++)
        {
            int distance = land.Open.Min(open => land.Distance(open, square));
            var ring = distance == 0 ? new Ring(0, []) : land.Rings[Math.Min(distance, land.Rings.Length) - 1];
            yield return new Reshomeareaopen
            {
                ID = square, OpenHomeLevel = ring.Level > 1 ? ring.Level : 0, NeedItem = items.Write(ring.Price),
            };
        }
    }

    /// <summary>The numbers of the squares, row by row.</summary>
    public IEnumerable<Reshomeareastart> LandRows()
    {
        for (int row = 0; row < land.Across; row++)
        {
            var numbers = new Reshomeareastart { ID = row + 1 };
            for (int column = 1; column <= land.Across; column++)
                Reshomeareastart.Descriptor.FindFieldByName($"Row{column}").Accessor.SetValue(numbers, row * land.Across + column);
            yield return numbers;
        }
    }

    static Reshomestructure_global LookOf(string name, Structure plan)
    {
        var row = new Reshomestructure_global
        {
            ID = plan.Id, Structure = name, Tab = Array.IndexOf(Pages, plan.Tab), Listpicture = plan.Icon ?? name,
            Build = plan.Figure is null or Things ? name : plan.Figure,
            Gustaction = plan.ForGuests || plan.Yield != null ? 1 : 0,
            HideStructure = plan.Next == "" ? 0 : 2, // the builder needs a free view during an upgrade
        };
        if (plan.UsedFrom is [var right, var away])
        {
            row.Perfrom = 1;
            row.Relativecoordinate = FormattableString.Invariant($"{right},{away}");
            row.Orientation = plan.Seats > 0 ? 1 : 0;
        }
        return row;
    }

    /// <summary>1 if it isn't an upgrade of another structure.</summary>
    int LevelOf(string name) =>
        structures.FirstOrDefault(other => other.Value.Next == name) is { Key: { } previous } ? LevelOf(previous) + 1 : 1;

    sealed record HomeLevel(string House, Dictionary<string, int> Price);

    /// <param name="Across">The number of squares in a row.</param>
    /// <param name="Rings">The squares around the open ones, by their distance. The last is also for all squares farther out.</param>
    sealed record Land(int Across, int[] Open, Ring[] Rings)
    {
        /// <summary>The number of steps from one square to another. Steps are never diagonal.</summary>
        public int Distance(int square, int other) =>
            Math.Abs((square - 1) % Across - (other - 1) % Across) + Math.Abs((square - 1) / Across - (other - 1) / Across);
    }

    sealed record Ring(int Level, Dictionary<string, int> Price);
}
