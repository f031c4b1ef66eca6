using Engine.Graphics;
using Engine.Text;

namespace Engine.Ui;

/// <summary>Global defaults of the UI.</summary>
[ForScripts]
public static class UISettings
{
    /// <summary>The size for which windows are designed. They are scaled to the real size.</summary>
    public const int DesignWidth = 1280;

    public const int DesignHeight = 720;

    public static string DefaultFont { get => Fonts.Default; set => Fonts.Default = value; }

    /// <summary>The colour of the overlay behind modal windows.</summary>
    public static Color ModalLayerColor { get; set; } = new(0.227f, 0.161f, 0.153f, 0.47f);

    /// <summary>The click sound of buttons without their own.</summary>
    public static string ButtonSound { get; set; } = "";

    public static float ButtonSoundVolume { get; set; } = 1;

    /// <summary>Shown by loaders whose URL can't be loaded.</summary>
    public static string LoaderErrorSign { get; set; } = "";

    /// <summary>The default scroll bars.</summary>
    public static string VerticalScrollBar { get; set; } = "";

    public static string HorizontalScrollBar { get; set; } = "";

    public static ScrollBarDisplay ScrollBarDisplay { get; set; } = ScrollBarDisplay.Visible;

    public static bool BringWindowToFrontOnClick { get; set; } = true;

    /// <summary>A component with a text "title" for tooltips. If empty, there are no tooltips.</summary>
    public static string TooltipsWindow { get; set; } = "";

    /// <summary>The default component for a <see cref="Ui.PopupMenu"/>.</summary>
    public static string PopupMenu { get; set; } = "";

    /// <summary>A component with a text "title" that is shown while the player has to wait.</summary>
    public static string ModalWaiting { get; set; } = "";
}
