using Engine.Assets;
using Engine.Kit;
using Engine.Scenes;

namespace Game;

/// <summary>Manages the open panels, sorted by priority, and the HUD below them.</summary>
public sealed class UIController : Component
{
    readonly List<UIBase> panels = [];
    SceneObject hudRoot = null!;
    SceneObject panelGroup = null!;
    bool hudLocked;

    /// <summary>Created on first use, from the template if there is one.</summary>
    public static UIController instance => World.Find<UIController>()
        ?? (World.Find(nameof(UIController)) ?? GK.TryLoadGameObject("Prefabs/Manager/UIController")
            ?? new SceneObject(nameof(UIController))).GetOrAdd<UIController>();

    public IReadOnlyList<UIBase> Panels => panels;

    /// <summary>Opens the template with the name of the panel's class.</summary>
    /// <returns>Null if there is no such template, or if it doesn't contain the panel. An error is logged.</returns>
    public T? LoadPanel<T>(string prefix = "Panels/") where T : UIBase
    {
        if (GK.TryLoadGameObject(prefix + typeof(T).Name) is not { } panelObject)
        {
            Engine.Log.Error($"Error load UI panle {typeof(T).Name}");
            return null;
        }
        if (panelObject.Get<T>() is { } panel)
        {
            AddUI(panel);
            return panel;
        }
        Engine.Log.Error($"Error GetComponent from UI Panel {typeof(T).Name}");
        panelObject.DestroyNow();
        return null;
    }

    /// <inheritdoc cref="LoadPanel"/>
    public T? LoadDemoPanel<T>() where T : UIBase => LoadPanel<T>("_Demo/Panels/");

    /// <summary>Loads an animation state from its own file. The format is the same as in templates.</summary>
    /// <returns>Null if there is no such file. An error is logged.</returns>
    public static AnimationState? LoadAnimation(string name)
    {
        if (GK.TryLoadResource<DataAsset>("Animations/" + name) is { } file)
            return Engine.Json.Read<AnimationState>(file.Text);
        Engine.Log.Error($"Error load animation {name}");
        return null;
    }

    public void AddUI(UIBase panel)
    {
        bool opens = !panels.Contains(panel);
        if (opens)
            panels.Add(panel);
        var sorted = panels.OrderBy(other => other.priority).ToList();
        panels.Clear();
        panels.AddRange(sorted);
        foreach (var other in panels)
        {
            // Adds each panel again, on top of the previous ones. Among panels with the same priority, the newest is on top.
            other.Transform.SetParent(null, keepWorldPlace: false);
            other.Transform.SetParent(panelGroup.Transform, keepWorldPlace: false);
        }
        if (opens)
            panel.OnOpen();
    }

    /// <summary>Removes a panel from the list without closing it.</summary>
    public void RemoveUI(UIBase panel) => panels.Remove(panel);

    public void ClosePanel(UIBase panel)
    {
        if (!panels.Remove(panel))
            return;
        panel.OnClose();
        GK.Destroy(panel.Object);
    }

    public void CloseAllPanel()
    {
        while (panels.Count > 0)
            ClosePanel(panels[^1]);
    }

    /// <summary>Returns the group with a name. It is created if there is none.</summary>
    public SceneObject GetOrAddGroup(string name)
    {
        if (GK.FindChild(Object, name, ignoreCase: true, recursive: false) is { } existing)
            return existing;
        var group = new SceneObject(name, Transform);
        group.Add<Area>();
        return group;
    }

    /// <param name="locked">True locks the HUD, or unlocks it again. While the HUD is locked, calls with false have no effect.</param>
    public void ShowHUD(bool show, bool locked = false)
    {
        if (hudLocked && !locked)
            return;
        hudLocked ^= locked;
        hudRoot.Active = show;
    }

    public void ClearHUD() => GK.DestroyAllChildren(hudRoot);

    protected override void OnWake()
    {
        Object.Persistent = true;
        Object.GetOrAdd<Area>();
        (hudRoot, panelGroup) = (GetOrAddGroup("HUD"), GetOrAddGroup("Panels"));
    }
}
