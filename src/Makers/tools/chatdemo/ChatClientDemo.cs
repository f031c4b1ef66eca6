using System.Numerics;
using Engine;
using Engine.Kit;
using Engine.Scenes;

namespace Game;

/// <summary>Lets testers call the chat client by hand and see each response. One panel is open at a time.</summary>
public sealed class ChatClientDemo : UIBase
{
    readonly List<ChatDemoPanel> panels = [];
    Choice endpoint = null!;
    Label spinner = null!;

    public ChatClientManager Client { get; } = new();

    /// <summary>The server that the tester has selected.</summary>
    public string Endpoint => endpoint.Text;

    public void ClearContent() => panels.ForEach(panel => panel.ClearContent());

    protected override void OnWake()
    {
        Object.GetOrAdd<Area>();
        AddPanel<LogInOutPanel>("Log in");
        AddPanel<PersonalMsgPanel>("Private");
        AddPanel<ChannelCfgPanel>("Channels");
        AddPanel<ChannelMsgPanel>("In a channel");
        AddPanel<TestPanel>("Load");
        AddPanel<LogMsgPanel>("Log");
        NextRow();
        endpoint = AddChoice("Dropdown", TestServices.ChatServers, width: 400);
        spinner = AddControl<Label>("Image", width: 42);
        Open(panels[0]);
    }

    /// <summary>Shows a spinner that stops when the main thread is blocked.</summary>
    protected override void OnFrame() => spinner.Text = "|/-\\"[(int)(Clock.RealTime * 8) % 4].ToString();

    protected override void OnDestroy() => Client.Logout();

    void AddPanel<T>(string caption) where T : ChatDemoPanel, new()
    {
        var panelObject = new SceneObject(typeof(T).Name, Transform);
        panelObject.Add<Panel>();

        // Leave space for the two rows above the panels.
        var area = panelObject.Get<Area>()!;
        (area.SizeDelta, area.Position) = (new Vector2(-16, -116), new Vector2(0, 50));
        var panel = (T)panelObject.Add(new T { Demo = this });
        panels.Add(panel);
        AddButton(caption, () => Open(panel), width: 150);
    }

    void Open(ChatDemoPanel chosen)
    {
        foreach (var panel in panels)
            panel.Object.Active = panel == chosen;
    }
}
