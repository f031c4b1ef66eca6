/*
 * Lists the active modules of the current map in a panel and edits a module, the room or event
 * handlers as lines of JSON values. ShowAll, the two Show methods and ChooseHandler are pages:
 * each clears the panel and fills it again, and their buttons lead from one to another. AddLines
 * makes a field for each editable value of an object, and OnFrame polls these fields and writes
 * changed texts back into the object. Handlers need one more step, SaveHandlers, which hands the
 * edited list to their group.
 */
using System.Numerics;
using System.Text.Json;
using Engine;
using Engine.Kit;
using Engine.Scenes;
using Game;
using GKMap;

namespace Play.Tools;

/// <summary>
/// The modules in the current room. The settings of a module or of the room, and the handlers of its events, can be edited.
/// </summary>
public sealed class ModulePanel : Component
{
    const float LineHeight = 40;

    /// <summary>Fields that are set when a module is placed.</summary>
    static readonly string[] setWhenPlaced = ["id", "type", "className", "_position", "roomId"];

    /// <summary>Fields that are set when the dungeon is generated.</summary>
    static readonly string[] setWhenGenerated = [.. typeof(DungeonRoom).GetFields().Select(field => field.Name)];

    readonly List<Line> lines = [];

    /// <summary>The modules in the list, with the words that find them.</summary>
    readonly List<(SceneObject Row, List<string> Tags)> rows = [];
    /// <summary>
    /// Set by ShowAll before it fills rows. OnFrame reads it just for entries of rows, so it isn't
    /// null there.
    /// </summary>
    Field? search;
    /// <summary>
    /// The room for which ShowAll last built the list; OnFrame compares it with the current one.
    /// </summary>
    DungeonRoom? room;
    readonly List<(string Path, string Key, string Description)> kinds = GKMapEventHandler.kinds.GetMenu(MakerScene.Language);

    static GKMapModuleManager Modules => GKMapManager.Instance.ModuleManager;

    static DungeonRoom? CurRoom => (GKMapManager.Instance.CurMap as DungeonMap)?.SelectRoom;

    public void ShowAll()
    {
        Clear();
        // Must be remembered here, or OnFrame would find a different room and rebuild the panel in
        // each frame.
        room = CurRoom;
        var shown = Modules.Modules.FindAll(module => module.Object.Active);
        if (shown.Count > 0)
            search = AddField("Find", "").Field;
        foreach (var module in shown)
            rows.Add((AddButton(module.GetDisplayName(), () => Show(module)), [.. module.GetSearchTags().Values.SelectMany(tags => tags)]));
        if (shown.Count > 0)
            AddButton("Save all as a preset", () => SavePreset(shown));
        if (room is RLRoomBase editable)
            AddButton("The room", () => Show(editable));
        foreach (string name in GKMapPresetData.FindAll())
        {
            AddButton($"Place here: {name}", () =>
            {
                // The preset lands at the player's x and z, at height 0. ShowAll follows so that
                // the list includes what was added.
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
        // The player has entered another room or opened another dungeon.
        if (CurRoom != room)
            ShowAll();
        // A module stays visible if any of its tags contains the search text. An empty text is
        // contained in every tag, so it hides no module that has tags.
        foreach (var (row, tags) in rows)
            row.Active = tags.Exists(tag => tag.Contains(search!.Text, StringComparison.OrdinalIgnoreCase));
        // The Changed actions run inside this loop, so they must not add or clear lines; that
        // would end the enumeration with an exception.
        foreach (var line in lines)
        {
            if (line.Field.Text == line.LastText)
                continue;
            // Remembered before parsing, so a text that isn't valid is tried once and not again
            // until the author types.
            line.LastText = line.Field.Text;
            line.Label.Text = line.Name;
            try
            {
                // A text is quoted and escaped, other values are taken as typed. For a member
                // "speed" and the text 3, the JSON is {"speed": 3}, which sets that one member of
                // the owner.
                string json = line.IsText ? JsonSerializer.Serialize(line.LastText) : line.LastText;
                SavedObject.Read($"{{\"{line.Name}\": {json}}}", line.Owner);
                // Reached only if the text could be read, so half-typed values don't trigger a
                // save of handlers.
                line.Changed();
                if (line is { Name: nameof(SwitchedModule.isActive), Owner: SwitchedModule module })
                    module.Keep();
            }
            catch (JsonException)
            {
                // The text isn't complete or isn't valid.
                line.Label.Text = line.Name + "?";
            }
        }
    }

    void SavePreset(List<GKMapModuleBase> shown)
    {
        var presets = GKMapPresetData.FindAll();
        int number = 1;
        // Finds the lowest free number: with "Preset 1" and "Preset 3" present, the new one is
        // "Preset 2".
        while (presets.Contains($"Preset {number}"))
            number++;
        Modules.MakePreset($"Preset {number}", "", shown).Save();
        ShowAll();
    }

    void Show(RLRoomBase room)
    {
        Clear();
        AddButton("< The room", ShowAll);
        // Nothing needs to follow an edit here, because OnFrame writes the value straight into the
        // room.
        AddLines(room, setWhenGenerated, () => { });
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
        AddLines(module, setWhenPlaced, () => { });
        foreach (var (name, group) in module.Handlers)
        {
            AddButton($"{name}: add...", () => ChooseHandler(module, group));
            // The lines and the Remove buttons of this group share one list. An edit changes a
            // handler inside it, and saving the list then passes on that edit along with the other
            // handlers.
            var handlers = group.handlers;
            foreach (var handler in handlers)
            {
                AddLines(handler, setWhenPlaced, () => SaveHandlers(module, group, handlers));
                AddButton($"Remove: {kinds.Find(kind => kind.Key == handler.className).Path}", () =>
                {
                    handlers.Remove(handler);
                    SaveHandlers(module, group, handlers);
                    // Builds the page again, since the removed handler's lines would otherwise
                    // still be polled and could save.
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
                // The new handler is added to a copy of the list, which reaches the group through
                // SaveHandlers.
                SaveHandlers(module, group, [.. group.handlers, GKMapEventHandler.kinds.Create(key)]);
                Show(module);
            });
        }
    }

    /// <summary>The change takes effect immediately, even while the map is being played.</summary>
    static void SaveHandlers(GKMapModuleBase module, GKMapEventHandler group, List<EventHandlerBase> handlers)
    {
        // The module is inactive while its handlers are exchanged, so it becomes active again with
        // the new ones in place.
        module.Object.Active = false;
        group.Save(handlers);
        module.Object.Active = true;
    }

    void Clear()
    {
        // The lists refer to objects in the panel, so they have to be emptied along with it;
        // otherwise OnFrame would go on using destroyed fields and rows.
        lines.Clear();
        rows.Clear();
        GK.DestroyAllChildren(Transform);
    }

    SceneObject AddButton(string caption, Action clicked)
    {
        var button = MakerScene.NewButton(Transform, caption, clicked);
        button.Object.Get<Area>()!.SizeDelta = new Vector2(0, LineHeight);
        return button.Object;
    }

    (Label Label, Field Field) AddField(string name, string text)
    {
        var row = new SceneObject(name, Transform);
        row.Add(new Area { SizeDelta = new Vector2(0, LineHeight) });
        row.Add<Panel>();
        var (left, right) = (new SceneObject("Name", row.Transform), new SceneObject("Value", row.Transform));
        // Name and value meet at 0.4 of the row's width.
        left.Add(new Area { AnchorMax = new Vector2(0.4f, 1) });
        right.Add(new Area { AnchorMin = new Vector2(0.4f, 0) });
        var (label, field) = (left.Add<Label>(), right.Add<Field>());
        (label.Text, field.Text) = (name, text);
        return (label, field);
    }

    /// <param name="hidden">Fields that can't be edited.</param>
    void AddLines(object owner, string[] hidden, Action changed)
    {
        // The object's own saved form decides which lines there are. Their texts are copied out as
        // strings, so the document can be disposed at the end.
        using var saved = JsonDocument.Parse(SavedObject.Write(owner, indented: false));
        foreach (var value in saved.RootElement.EnumerateObject())
        {
            // Handlers of events have lines of their own.
            if (hidden.Contains(value.Name)
                || value.Value.ValueKind == JsonValueKind.Object && value.Value.TryGetProperty("handlersData", out _))
                continue;
            // Strings are shown without their quotes, and OnFrame uses this flag to put them back.
            // Numbers, lists and objects appear as raw JSON, such as [1,2].
            bool isText = value.Value.ValueKind == JsonValueKind.String;
            string text = isText ? value.Value.GetString()! : value.Value.GetRawText();
            var (label, field) = AddField(value.Name, text);
            // LastText starts equal to the field's text. Otherwise OnFrame would take each
            // untouched line for an edit and run its Changed action.
            lines.Add(new Line(label, field, owner, value.Name, isText, changed) { LastText = text });
        }
    }

    sealed record Line(Label Label, Field Field, object Owner, string Name, bool IsText, Action Changed)
    {
        public string LastText { get; set; } = "";
    }
}
