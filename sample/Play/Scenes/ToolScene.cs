using Engine.Kit;
using Engine.Scenes;
using Engine.Text;
using Game;

namespace Play.Scenes;

/// <summary>A test scene in which makers try something out by hand, on one panel.</summary>
public abstract class ToolScene<T> : GameScene where T : Component, new()
{
    protected override void Furnish()
    {
        Fonts.Default = "Averia Serif GWF";
        new SceneObject("Main Camera").Add<Camera>().Background = KitColors.Earth;
        new SceneObject("Canvas").Add<T>();
    }
}
