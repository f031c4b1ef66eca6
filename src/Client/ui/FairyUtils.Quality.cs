using Engine.Display;
using Engine.Scenes;
using Engine.Ui;

namespace Game;

public partial class FairyUtils
{
    public int mQuality { get; protected set; } = 2;

    /// <summary>Windows use their large pictures.</summary>
    public bool HightLevelTexQuality { get; private set; } = true;

    /// <summary>The light's colours and soft shores, which cost time on small machines.</summary>
    public bool HightLevelShader
    {
        set
        {
            Screen.Gpu.Globals.SetKeyword("_COLORCUBE_ON", value);
            Screen.Gpu.Globals.SetKeyword("_OCEANBLEND_ON", value);
        }
    }

    /// <summary>May be called at any time, as often as one likes: only a new level costs anything.</summary>
    /// <param name="level">0 is the plainest; every other number but 1 is the best.</param>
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

    /// <summary>Beside the world's camera; none while there is no world.</summary>
    public SceneBlurHelper? sceneBlurHelper
    {
        get
        {
            if (field is { Alive: true })
                return field;
            return field = Camera.Main?.Object.Add(new SceneBlurHelper { Enabled = false }) as SceneBlurHelper;
        }
    }
}
