using Engine;
using Engine.Scenes;
using Engine.Ui;

namespace Game;

/// <summary>Opens a component of any UI package without its script.</summary>
public sealed class FGUITest : Component
{
    public string packName = "";
    public string comName = "";

    LuaWindow? window;

    protected override void OnStart()
    {
        if (UIPackage.CreateObject(packName, comName) is not GComponent shown)
        {
            Log.Error("参数输入有误，请检查！"); // there is no such component
            return;
        }
        window = new LuaWindow { ContentPane = shown };
        window.Show();
        window.ResolutionFit();
        shown.LoadDefaultModels();
    }

    protected override void OnDestroy() => window?.Dispose();
}
