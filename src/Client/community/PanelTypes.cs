using System.Numerics;
using Engine.Graphics;
using Engine.Kit;
using Engine.Scenes;
using Engine.Scripting;
using Engine.Text;
using Engine.Ui;

namespace Game;

/// <summary>The types that scripts of the community panel can use: widgets, and the panel's own services.</summary>
[NotReplaceable]
static class PanelTypes
{
    public static ExportedTypes All { get; } = new ExportedTypes(nameof(Game), "Engine.Kit").Add(
        typeof(SDKManager), typeof(HttpHelper), typeof(HttpHelper.MethodType), typeof(HttpHelper.DownloadHanlderType),
        typeof(FileIO), typeof(LuaHelper), typeof(Utils), typeof(LuaCrypt),
        typeof(LuaComponent), typeof(InputEvent), typeof(EmojiPool), typeof(EmojText),
        typeof(PhotoShootManager), typeof(OZRIVideoAPI), typeof(OZRIVideoPlayer), typeof(OZRIVideoErrorCode),
        typeof(OnPlayEventHandler), typeof(OnFullScreenPlayEventHandler), typeof(OnUploadEventHandler), typeof(OnRecordEventHandler),
        typeof(SceneObject), typeof(Transform), typeof(Component),
        typeof(Area), typeof(Panel), typeof(Label), typeof(Image), typeof(Button), typeof(ScrollList), typeof(KitColors),
        typeof(UITexture), typeof(Texture), typeof(TextStyle), typeof(HorizontalAlign), typeof(Color), typeof(Vector2));
}
