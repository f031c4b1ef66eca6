using Engine.Kit;
using Engine.Scenes;
using GGUI;

namespace Game;

// A screen for testing templates. The base classes contain only what a tool could generate from the template.
public abstract class TestUIViewBase() : UIView("TestUI")
{
    [UIComponent("Button")]
    public UIButton Button = null!;

    [UIComponent("GameObject")]
    public GameObjectPanel GameObject = null!;
}

public sealed class TestUIView : TestUIViewBase;

public abstract class GameObjectPanelBase : UIPanel
{
    [UIComponent("")]
    public Label Text = null!;
}

public sealed class GameObjectPanel : GameObjectPanelBase;

/// <summary>A click on its button enters a level and closes the screen.</summary>
public sealed class TestUIMediator : UIMediator
{
    static int opened;

    [View]
    public TestUIView view = null!;

    public override void bindComponent()
    {
        view.GameObject.Text.Text += $", and this is no. {++opened}";
        view.Button.AddEventListener(UIButton.Clicked, onClickBtn);
        if (UIController.LoadAnimation("greet") is { } greeting)
            view.Skin!.Add(new AnimationController { States = [greeting] });
    }

    void onClickBtn(GEvent e)
    {
        GameApp.Instance.EnterLevel(LevelTypeE.sandBox, completeCB: null);
        Destory();
    }
}
