namespace Engine.Ui;

/// <summary>
/// Lets a game extend the UI with scripts, localization, sounds and its own loading of textures. This default adds nothing.
/// </summary>
public class UIHost
{
    public static UIHost Current { get; set; } = new();

    /// <summary>Called before a component is disposed, so that its scripts can still use it.</summary>
    public virtual void ReleaseScripts(GComponent component) { }

    /// <summary>Called before the component's controllers and children are removed.</summary>
    public virtual void ComponentDisposing(GComponent component) { }

    /// <summary>Called after the component was disposed.</summary>
    public virtual void ComponentDisposed(GComponent component) { }

    /// <summary>Calls a function of the component's Lua table.</summary>
    /// <returns>False if there is no such function, or if it failed.</returns>
    public virtual bool CallLua(GComponent component, string function) => false;

    public virtual object? TakeMediaPlayer(GComponent component) => null;

    public virtual void ReturnMediaPlayer(object player) { }

    /// <summary>
    /// Called when other code than the localization sets a text. The text must no longer follow the language.
    /// </summary>
    public virtual void ResetText(GObject textObject) { }

    public virtual void ResetPromptText(GTextInput input) { }

    /// <summary>Shows a text from a package. It can be a localization key.</summary>
    public virtual void ShowPackageText(GObject textObject, string text) => textObject.Text = text;

    /// <summary>Returns the text or key that was passed to <see cref="ShowPackageText"/>, if it is still shown.</summary>
    public virtual string PackageTextOf(GObject textObject) => textObject.Text;

    /// <summary>Translates a text from a package without binding an object to it.</summary>
    public virtual string FindPackageText(string text) => text;

    /// <summary>Called after an input field's prompt was read from a package, to translate the prompt.</summary>
    public virtual void TranslatePackagePrompt(GTextInput input) { }

    /// <summary>Called when an object is disposed, to stop translating its texts.</summary>
    public virtual void ReleaseText(GObject textObject) { }

    public virtual void PopupShowing(GObject popup) { }

    /// <returns>True if the game has closed the popup itself.</returns>
    public virtual bool ClosePopup(GObject popup) => false;

    /// <summary>Called before a modal window, or a popup with an overlay, is added to the stage.</summary>
    public virtual void BackdropShowing(GObject above) { }

    /// <summary>
    /// Called after the overlay was moved behind this object, which is now the topmost one with an overlay.
    /// </summary>
    public virtual void BackdropBelow(GObject above) { }

    /// <summary>Called after the last object with an overlay was closed.</summary>
    public virtual void BackdropHidden() { }

    public virtual void PlaySound(string url, float volume) { }

    /// <summary>
    /// Loads the texture of an image or atlas, unless it is loaded already. The callback also receives whether it succeeded.
    /// </summary>
    public virtual void LoadTexture(PackageItem item, Action<bool, UITexture> loaded)
    {
        var texture = item.Owner.LoadTexture(item);
        loaded(texture.Native != null, texture);
    }
}
