/*
 * Routes the UI framework's callbacks to the game's own managers: script calls, media players,
 * texts, popups, sounds and textures. FairyUtils.BeforeInit installs an instance as UIHost.Current
 * before the scripts start. The backdrop is the only state kept here; pools and the window manager
 * are looked up through GameApp at each call.
 */
using Engine;
using Engine.Scripting;
using Engine.Ui;

namespace Game;

/// <summary>Connects the UI framework with the game's scripts, languages and packages.</summary>
sealed class GameUIHost : UIHost
{
    readonly ModalBackdrop backdrop = new();

    public override void ReleaseScripts(GComponent component)
    {
        if (component._peerTable == null)
            return;
        // OnDestroy runs before the removals below, so timers and listeners that it adds are
        // removed too. CallLua catches its exceptions, so a failing script can't prevent that
        // cleanup.
        if (!LuaWindow.SkipOnDestroy)
            component.CallLua("OnDestroy");
        LuaTimers.inst.RemoveAll(component);
        LuaEventHelper.Instance.RemoveAll(component);
    }

    /// <summary>
    /// The check returns at once unless the component's parent is still the root, so it has to come
    /// before the component is detached.
    /// </summary>
    public override void ComponentDisposing(GComponent component) => GRoot.Instance.CheckPkgReference(component);

    public override void ComponentDisposed(GComponent component) => GRootExtensions.CheckResourceUsing();

    /// <summary>
    /// False means that the component has no script table, that the table lacks the function, or
    /// that the call threw.
    /// </summary>
    public override bool CallLua(GComponent component, string function)
    {
        if ((component._peerTable as LuaTable)?.Get<LuaFunction>(function) is not { } found)
            return false;
        try
        {
            found.Call(component);
            return true;
        }
        catch (Exception e)
        {
            string window = component is LuaWindow ? component.Name + " - " : "";
            Log.Error($"{window}{function} 调用出错\n{e}"); // "... failed"
            return false;
        }
    }

    public override object TakeMediaPlayer(GComponent component) =>
        GameApp.Instance.FairyManager.mediaPool.GetObject(component, url: null, loop: false);

    public override void ReturnMediaPlayer(object player) =>
        GameApp.Instance.FairyManager.mediaPool.ReturnObject(player as GMediaPlayer);

    public override void ResetText(GObject textObject) => textObject.ResetText();

    public override void ResetPromptText(GTextInput input) => input.ResetPromptText();

    public override void ShowPackageText(GObject textObject, string text) => textObject.SetText(text);

    /// <summary>
    /// The key comes first, so a translated text yields what it was looked up by; a text without a
    /// key yields itself.
    /// </summary>
    public override string PackageTextOf(GObject textObject) => textObject.TextKey() ?? textObject.Text;

    public override string FindPackageText(string text) => LanguageManager.Instance.GetText(text);

    public override void TranslatePackagePrompt(GTextInput input) => input.SetPromptText(input.PromptText);

    public override void ReleaseText(GObject textObject) => textObject.ReleaseText();

    public override void PopupShowing(GObject popup) => (popup as LuaWindow)?.ResolutionFit();

    public override bool ClosePopup(GObject popup)
    {
        // Script windows close through the window manager, other popups go back to the pool. False
        // tells the caller that the pool didn't take the popup.
        if (popup is LuaWindow window)
            GameApp.Instance.FairyManager.uiMgr?.CloseWindow(window.Name, window.disposeIfPopup, withAnim: true);
        else if (!GameApp.Instance.FairyManager.objPool.ReturnObject(popup))
            return false;
        return true;
    }

    public override void BackdropShowing(GObject above) => backdrop.Open(above);

    public override void BackdropBelow(GObject above) => backdrop.ShowBelow(above);

    public override void BackdropHidden() => backdrop.Close();

    public override void PlaySound(string url, float volume) => SoundManager.Instance.PlaySfx(url);

    public override void LoadTexture(PackageItem item, Action<bool, UITexture> loaded) =>
        item.Owner.LoadTextureAync(item, (success, texture) => loaded(success, texture));
}
