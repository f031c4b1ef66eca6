using Engine.Kit;
using Engine.Scenes;
using Engine.Text;

namespace Play.Scenes;

/// <summary>A scene that is no part of the game, and helps those who make it.</summary>
public abstract class ToolScene : GameScene
{
    protected override void Furnish()
    {
        Fonts.Default = "Averia Serif GWF";
        new SceneObject("Main Camera").Add<Camera>().Background = KitColors.Earth;
    }
}

/// <summary>A test scene in which makers try something out by hand, on one panel.</summary>
public abstract class ToolScene<T> : ToolScene where T : Component, new()
{
    protected override void Furnish()
    {
        base.Furnish();
        new SceneObject("Canvas").Add<T>();
    }
}
