namespace Engine.Ui;

/// <summary>
/// What a game adds inside the toolkit: scripts behind components, languages, sounds, its own loading of textures. This one
/// adds nothing.
/// </summary>
public class UIHost
{
    public static UIHost Current { get; set; } = new();

    /// <summary>A component is about to be disposed of, and still whole: its scripts can say good-bye.</summary>
    public virtual void ReleaseScripts(GComponent component) { }

    /// <summary>Called before the component's parts and children go.</summary>
    public virtual void ComponentDisposing(GComponent component) { }

    /// <summary>Called when they are gone.</summary>
    public virtual void ComponentDisposed(GComponent component) { }

    /// <summary>Calls a function of the script table behind a component.</summary>
    /// <returns>False when there is none, or it failed.</returns>
    public virtual bool CallLua(GComponent component, string function) => false;

    public virtual object? TakeMediaPlayer(GComponent component) => null;

    public virtual void ReturnMediaPlayer(object player) { }

    /// <summary>A text was set by hand: it no longer follows the language.</summary>
    public virtual void ResetText(GObject textObject) { }

    public virtual void ResetPromptText(GTextInput input) { }

    /// <summary>Shows a text of a package, which may be the key to one that follows the language.</summary>
    public virtual void ShowPackageText(GObject textObject, string text) => textObject.Text = text;

    /// <summary>What <see cref="ShowPackageText"/> was given, if that is what an object shows.</summary>
    public virtual string PackageTextOf(GObject textObject) => textObject.Text;

    /// <summary>A text of a package that is shown for a moment only.</summary>
    public virtual string FindPackageText(string text) => text;

    public virtual void PackagePrompt(GTextInput input) { }

    /// <summary>An object goes, and with it what binds its texts to the language.</summary>
    public virtual void ReleaseText(GObject textObject) { }

    public virtual void PopupShowing(GObject popup) { }

    /// <returns>True when the game closed the popup in its own way.</returns>
    public virtual bool ClosePopup(GObject popup) => false;

    /// <summary>A modal window, or a popup with a colour behind it, covers the rest. Called before it is on the stage.</summary>
    public virtual void BackdropShowing(GObject above) { }

    /// <summary>This is now the highest of them; the shade has been put below it.</summary>
    public virtual void BackdropBelow(GObject above) { }

    /// <summary>The last one was closed.</summary>
    public virtual void BackdropHidden() { }

    public virtual void PlaySound(string url, float volume) { }

    /// <summary>Loads the texture of an image or atlas if need be, and says whether there is one.</summary>
    public virtual void LoadTexture(PackageItem item, Action<bool, UITexture> loaded)
    {
        var texture = item.Owner.LoadTexture(item);
        loaded(texture.Native != null, texture);
    }
}
