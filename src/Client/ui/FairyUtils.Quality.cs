using Engine.Display;
using Engine.Scenes;
using Engine.Ui;

namespace Game;

public partial class FairyUtils
{
    public int mQuality { get; protected set; } = 2;

    /// <summary>Whether windows use high-resolution textures.</summary>
    public bool HightLevelTexQuality { get; private set; } = true;

    /// <summary>Whether to use color grading and soft shores, which are slow on weak machines.</summary>
    public bool HightLevelShader
    {
        set
        {
            Screen.Gpu.Globals.SetKeyword("_COLORCUBE_ON", value);
            Screen.Gpu.Globals.SetKeyword("_OCEANBLEND_ON", value);
        }
    }

    /// <summary>Can be called often, because only a new level takes time.</summary>
    /// <param name="level">0 is the lowest quality, 1 is medium, and all other values are the highest.</param>
    public virtual void SetQuality(int level)
    {
        int old = mQuality;
        mQuality = level;
        HightLevelShader = level is not (0 or 1);
        HightLevelTexQuality = level != 0;
        Screen.FullScreenLines = level switch { 0 => 720, 1 => 840, _ => 960 };
        if (level == old)
            return;
        JAnimLoader.SetQuality(level);
        JAnimLoader.ClearTextureCache();
        GameEvents.OnAppSetQuality.Raise(level);
    }

    public UICaptureHelper uiCaptureHelper =>
        field is { Alive: true } ? field : field = Stage.CameraObject.Add<UICaptureHelper>();

    /// <summary>Null until there is a world.</summary>
    public SceneBlurHelper? sceneBlurHelper
    {
        get
        {
            if (field is { Alive: true } || Camera.Main == null)
                return field;
            var camera = GameApp.Instance.EffectManager.RootObj.Transform.Find("EffectAllScreenCamera")!.Object;
            return field = (SceneBlurHelper)camera.Add(new SceneBlurHelper { Enabled = false });
        }
    }
}
