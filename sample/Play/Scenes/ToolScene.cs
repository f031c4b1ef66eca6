using Engine.Kit;
using Engine.Scenes;
using Engine.Text;

namespace Play.Scenes;

/// <summary>A scene for developers that isn't part of the game.</summary>
public abstract class ToolScene : GameScene
{
    protected override void Furnish()
    {
        Fonts.Default = "Averia Serif GWF";
        new SceneObject("Main Camera").Add<Camera>().Background = KitColors.Earth;
    }
}

/// <summary>A test scene with one panel, to try something out by hand.</summary>
public abstract class ToolScene<T> : ToolScene where T : Component, new()
{
    protected override void Furnish()
    {
        base.Furnish();
        new SceneObject("Canvas").Add<T>();
    }
}
