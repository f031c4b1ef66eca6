using System.Text.Json;

namespace Packer.Figures;

/// <summary>A figure, including everything that it inherits from its base.</summary>
sealed class Figure
{
    /// <summary>The order of the views among a symbol's frames.</summary>
    public static readonly string[] Views = ["side", "down", "up", "left", "downright", "downleft", "upright", "upleft"];

    /// <summary>The number of views that every figure has, unless it looks the same from all sides.</summary>
    const int UsualViews = 3;

    const string Folder = "art/";
    const string Description = "/figure.json";
    const string Icons = "art/ui/items/";

    readonly Dictionary<string, string> wear = [];
    readonly Dictionary<string, string> colors = [];
    readonly Dictionary<string, List<PartText>> partsByView = [];
    readonly Dictionary<string, Motion> motions = [];

    /// <summary>By file name. "hat-straw.up.svg" is the variant "straw" of the symbol "hat", seen from behind.</summary>
    readonly Dictionary<string, SourceFile> drawings = [];
    readonly HashSet<string> tinted = [];

    /// <summary>The drawings in the figure's own folder, and not in those of its base.</summary>
    readonly List<string> ownDrawings = [];
    readonly Dictionary<string, string[]> expressions = [];

    Figure(SourceFile description) => (Name, File, Bank) = (NameOf(description), description, NameOf(description));

    public string Name { get; }

    public SourceFile File { get; }

    /// <inheritdoc cref="FigureText.Bank"/>
    public string Bank { get; private set; }

    /// <inheritdoc cref="FigureText.Near"/>
    public bool Near { get; private set; }

    /// <inheritdoc cref="FigureText.Wear"/>
    public IReadOnlyDictionary<string, string> Wear => wear;

    public IReadOnlyDictionary<string, string> Colors => colors;

    /// <summary>The colours for clothes. Those that players can choose are drawn in white, so that the game can tint them.</summary>
    public IReadOnlyDictionary<string, string> WardrobeColors =>
        colors.Keys.Union(tinted).ToDictionary(name => name, name => tinted.Contains(name) ? "tint" : colors[name]);

    public IReadOnlyDictionary<string, Motion> Motions => motions;

    /// <summary>The views that are needed to show all of the figure's looks.</summary>
    public IReadOnlyList<string> UsedViews => partsByView.Count == 1
        ? Views[..1]
        : [.. Views[..UsualViews], .. Views[UsualViews..].Where(partsByView.ContainsKey)];

    /// <summary>All symbols that the figure's parts show, or can show with other clothes.</summary>
    public IEnumerable<string> Symbols => partsByView.Values.SelectMany(parts => parts).Select(part => part.Drawing).Distinct();

    /// <summary>The variants of symbols that this figure adds to those of its base, such as "straw" for "hat".</summary>
    public ILookup<string, string> Variants => ownDrawings
        .Select(name => name.Split('.')[0].Split('-'))
        .Where(name => name.Length == 2 && !Expressions(name[0]).Contains(name[1]))
        .Select(name => (Symbol: name[0], Variant: name[1]))
        .Distinct()
        .ToLookup(found => found.Variant, found => found.Symbol);

    /// <summary>The folders of all figures, each with the files that the figure needs.</summary>
    public static IEnumerable<(SourceFile Description, List<SourceFile> Files)> FindAll(SourceFolder content)
    {
        var all = content.In(Folder, Description).ToDictionary(NameOf);
        foreach (var description in all.Values)
        {
            var files = new List<SourceFile>();
            for (var next = description; next != null;)
            {
                var text = next.Read<FigureText>();
                files.Add(next);
                files.AddRange(DrawingsOf(next));
                if (text.Icons)
                    files.AddRange(content.In(Icons, ".svg"));
                foreach (string other in text.Drawings)
                    files.AddRange(DrawingsOf(all.GetValueOrDefault(other) ?? throw next.Error("There is no such figure", other)));
                next = text.Base is { } baseName
                    ? all.GetValueOrDefault(baseName) ?? throw next.Error("There is no such figure", baseName)
                    : null;
                if (next != null && files.Contains(next))
                    throw description.Error("This figure is based on itself", "Base");
            }
            yield return (description, files);
        }

        IEnumerable<SourceFile> DrawingsOf(SourceFile figure) => content.In(figure.Path[..^"figure.json".Length], ".svg");
    }

    /// <param name="files">From <see cref="FindAll"/>.</param>
    public static Figure Read(List<SourceFile> files)
    {
        var figure = new Figure(files[0]);
        foreach (var description in files.Where(file => file.Path.EndsWith(Description)).Reverse())
            figure.AddDescription(description);
        string stills = files[0].Read<FigureText>().Stills;
        foreach (var drawing in files.Where(file => file.Path.EndsWith(".svg")))
        {
            bool isIcon = drawing.Path.StartsWith(Icons);
            string name = (isIcon ? stills + "-" : "") + drawing.Path.Split('/')[^1];
            if (isIcon || NameOf(drawing) == figure.Name)
                figure.ownDrawings.Add(name);

            // Drawings of the figure itself are added first and replace those of its base.
            figure.drawings.TryAdd(name, drawing);
        }
        figure.AddStills(stills);
        return figure;
    }

    public IReadOnlyList<PartText> Parts(string view) => partsByView.GetValueOrDefault(view) ?? partsByView[Views[0]];

    /// <summary>Other images of a symbol that animations show for a moment, such as "blink".</summary>
    public string[] Expressions(string symbol)
    {
        if (!expressions.TryGetValue(symbol, out string[]? found))
            expressions[symbol] = found = FindExpressions(symbol);
        return found;
    }

    /// <summary>Returns the drawing of a symbol for a view. If there is none, returns the drawing for all views.</summary>
    public SourceFile? Drawing(string name, string view) =>
        drawings.GetValueOrDefault($"{name}.{view}.svg") ?? drawings.GetValueOrDefault(name + ".svg");

    string[] FindExpressions(string symbol)
    {
        var parts = partsByView.Values.SelectMany(list => list)
            .Where(part => part.Drawing == symbol).Select(part => part.Part).ToHashSet();
        return [.. motions.Values.SelectMany(motion => motion.Pictures(parts))
            .Where(picture => Views.Any(view => Drawing($"{symbol}-{picture}", view) != null))
            .Distinct().Order(StringComparer.Ordinal)];
    }

    static string NameOf(SourceFile file) => file.Path.Split('/')[^2];

    void AddDescription(SourceFile description)
    {
        var text = description.Read<FigureText>();
        Bank = text.Bank ?? Bank;
        Near |= text.Near;
        foreach (var (symbol, variant) in text.Wear)
            wear[symbol] = variant;
        foreach (var (name, color) in text.Colors)
            colors[name] = color;
        tinted.UnionWith(text.Tinted);
        foreach (var (view, parts) in text.Views)
            partsByView[view] = parts;
        foreach (var (view, parts) in text.Extras)
            partsByView[view] = InsertExtras(partsByView[view], parts);
        foreach (var (name, motion) in text.Animations)
            motions[name] = ReadMotion(description, motion);
    }

    /// <summary>See <see cref="FigureText.Stills"/>.</summary>
    void AddStills(string part)
    {
        foreach (string still in ownDrawings.Where(name => part != "" && name.StartsWith(part + "-")))
        {
            string name = still[(part.Length + 1)..].Split('.')[0];
            var recipes = partsByView.Values.SelectMany(parts => parts).Select(other => other.Part).Distinct()
                .ToDictionary(other => other, other => new Recipe(other == part ? "0 =" + name : "0 =none"));
            motions.TryAdd(name, new Motion(1, loop: false, [(Views, recipes)]));
        }
    }

    static List<PartText> InsertExtras(List<PartText> parts, List<PartText> extras)
    {
        var all = new List<PartText>(parts);
        foreach (var extra in extras)
        {
            int parent = all.FindIndex(part => part.Part == extra.On);
            all.Insert(parent < 0 ? all.Count : parent + 1, extra);
        }
        return all;
    }

    static Motion ReadMotion(SourceFile description, MotionText text)
    {
        var tracks = new List<(string[] Views, Dictionary<string, Recipe> Recipes)>();
        foreach (var (names, recipes) in text.Views)
        {
            var byPart = new Dictionary<string, Recipe>();
            foreach (var recipe in recipes.EnumerateObject())
                byPart[recipe.Name] = ReadRecipe(description, recipe.Value);
            tracks.Add((names == "all" ? Views : names.Split(','), byPart));
        }
        return new Motion(text.Frames, text.Loop, tracks);
    }

    static Recipe ReadRecipe(SourceFile description, JsonElement recipe)
    {
        string text = recipe.GetString()!;
        try
        {
            return new Recipe(text);
        }
        catch (FormatException e)
        {
            throw description.Error(e.Message, text);
        }
    }
}

/// <summary>An animation of a figure. Each track contains the movements of some parts, for some of the views.</summary>
sealed class Motion(int frames, bool loop, List<(string[] Views, Dictionary<string, Recipe> Recipes)> tracks)
{
    public int Frames => frames;

    public bool Loop => loop;

    public Pose PoseOf(string part, string view, int frame)
    {
        foreach (var (views, recipes) in tracks)
        {
            if (views.Contains(view) && recipes.TryGetValue(part, out var recipe))
                return recipe.At(frame, frames, loop);
        }
        return Pose.Rest;
    }

    public IEnumerable<string> Pictures(HashSet<string> parts) => tracks
        .SelectMany(track => track.Recipes)
        .Where(recipe => parts.Contains(recipe.Key))
        .SelectMany(recipe => recipe.Value.Pictures);
}
