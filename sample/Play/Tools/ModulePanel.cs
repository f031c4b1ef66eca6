using System.Globalization;
using System.Numerics;
using System.Text.Json;
using Engine;
using Engine.Kit;
using Engine.Scenes;
using Game;
using GKMap;

namespace Play.Tools;

/// <summary>
/// The modules of the room that is shown, to choose one from. What can be set of it, and what happens at its events, stands in
/// lines to type into.
/// </summary>
public sealed class ModulePanel : Component
{
    const float LineHeight = 40;

    /// <summary>What a module gets when it is placed.</summary>
    static readonly string[] given = ["id", "type", "className", "_position", "roomId"];

    static readonly string language = CultureInfo.CurrentUICulture.TwoLetterISOLanguageName == "zh" ? "Chinese" : "English";

    readonly List<Line> lines = [];
    readonly List<(string Path, string Key, string Description)> kinds = GKMapEventHandler.kinds.GetMenu(language);

    static GKMapModuleManager Modules => GKMapManager.Instance.ModuleManager;

    public void ShowAll()
    {
        Clear();
        foreach (var module in Modules.Modules.Where(module => module.Object.Active))
            AddButton(module.GetDisplayName(), () => Show(module));
        AddButton("Keep all as a preset", KeepPreset);
        foreach (string name in GKMapPresetData.FindAll())
        {
            AddButton($"Place here: {name}", () =>
            {
                if (GKMapPresetData.Load(name) is { } preset)
                    Modules.AddPreset(preset, GKMapManager.Instance.CurMap!.Player!.Transform.Position with { Y = 0 });
                ShowAll();
            });
        }
        foreach (var preset in Modules.Presets.Where(preset => preset.roomId == GKMapManager.Instance.CurMap!.CurRoomId))
        {
            AddButton($"Revert: {preset.Object.Name}", () =>
            {
                preset.Revert();
                ShowAll();
            });
        }
    }

    protected override void OnWake()
    {
        Object.Add<Area>().Place(Vector2.Zero, new Vector2(420, 560), new Vector2(16, 80));
        Object.Add<ScrollList>();
    }

    protected override void OnFrame()
    {
        foreach (var line in lines)
        {
            if (line.Field.Text == line.Read)
                continue;
            line.Read = line.Field.Text;
            try
            {
                SavedObject.Read($"{{\"{line.Name}\": {(line.IsText ? JsonSerializer.Serialize(line.Read) : line.Read)}}}", line.Owner);
                line.Changed();
            }
            catch (JsonException)
            {
                // It is half typed.
            }
        }
    }

    void KeepPreset()
    {
        var shown = Modules.Modules.FindAll(module => module.Object.Active);
        Modules.MakePreset($"Preset {GKMapPresetData.FindAll().Count + 1}", "", shown).Save();
        ShowAll();
    }

    void Show(GKMapModuleBase module)
    {
        Clear();
        AddButton($"< {module.GetDisplayName()}", ShowAll);
        AddButton("Remove", () =>
        {
            Modules.RemoveModule(module.id);
            ShowAll();
        });
        AddLines(module, () => { });
        foreach (var (name, group) in module.Handlers)
        {
            AddButton($"{name}: add...", () => ChooseHandler(module, group));
            var handlers = group.Load();
            foreach (var handler in handlers)
            {
                AddLines(handler, () => Keep(module, group, handlers));
                AddButton($"Remove: {kinds.Find(kind => kind.Key == handler.className).Path}", () =>
                {
                    handlers.Remove(handler);
                    Keep(module, group, handlers);
                    Show(module);
                });
            }
        }
    }

    void ChooseHandler(GKMapModuleBase module, GKMapEventHandler group)
    {
        Clear();
        AddButton($"< {module.GetDisplayName()}", () => Show(module));
        foreach (var (path, key, _) in kinds)
        {
            AddButton(path, () =>
            {
                Keep(module, group, [.. group.Load(), GKMapEventHandler.kinds.Create(key)]);
                Show(module);
            });
        }
    }

    /// <summary>It holds at once, also while the map is tried out.</summary>
    static void Keep(GKMapModuleBase module, GKMapEventHandler group, List<EventHandlerBase> handlers)
    {
        module.Object.Active = false;
        group.Save(handlers);
        module.Object.Active = true;
    }

    void Clear()
    {
        lines.Clear();
        GK.DestroyAllChildren(Transform);
    }

    void AddButton(string caption, Action clicked)
    {
        var button = MakerScene.NewButton(Transform, caption, clicked);
        button.Object.Get<Area>()!.SizeDelta = new Vector2(0, LineHeight);
    }

    void AddLines(object owner, Action changed)
    {
        using var saved = JsonDocument.Parse(SavedObject.Write(owner, indented: false));
        foreach (var value in saved.RootElement.EnumerateObject())
        {
            if (given.Contains(value.Name) || value.Value.ValueKind == JsonValueKind.Object && value.Value.TryGetProperty("handlersData", out _))
                continue;
            var row = new SceneObject(value.Name, Transform);
            row.Add(new Area { SizeDelta = new Vector2(0, LineHeight) });
            row.Add<Panel>();
            var (name, field) = (new SceneObject("Name", row.Transform), new SceneObject("Value", row.Transform));
            name.Add(new Area { AnchorMax = new Vector2(0.4f, 1) });
            name.Add<Label>().Text = value.Name;
            field.Add(new Area { AnchorMin = new Vector2(0.4f, 0) });
            bool isText = value.Value.ValueKind == JsonValueKind.String;
            string text = isText ? value.Value.GetString()! : value.Value.GetRawText();
            var typed = field.Add<Field>();
            typed.Text = text;
            lines.Add(new Line(typed, owner, value.Name, isText, changed) { Read = text });
        }
    }

    sealed record Line(Field Field, object Owner, string Name, bool IsText, Action Changed)
    {
        public string Read { get; set; } = "";
    }
}
