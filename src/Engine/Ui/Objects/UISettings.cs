using Engine.Graphics;
using Engine.Text;

namespace Engine.Ui;

/// <summary>What all windows have in common unless they say otherwise.</summary>
[ForScripts]
public static class UISettings
{
    /// <summary>Windows are laid out for a screen of this size and grow with the real one.</summary>
    public const int DesignWidth = 1280;

    public const int DesignHeight = 720;

    public static string DefaultFont { get => Fonts.Default; set => Fonts.Default = value; }

    /// <summary>Lies between a modal window and the rest.</summary>
    public static Color ModalLayerColor { get; set; } = new(0.227f, 0.161f, 0.153f, 0.47f);

    /// <summary>Played when a button without a sound of its own is clicked.</summary>
    public static string ButtonSound { get; set; } = "";

    public static float ButtonSoundVolume { get; set; } = 1;

    /// <summary>Shown by loaders whose address is wrong.</summary>
    public static string LoaderErrorSign { get; set; } = "";

    /// <summary>Components for scroll panes that name none.</summary>
    public static string VerticalScrollBar { get; set; } = "";

    public static string HorizontalScrollBar { get; set; } = "";

    public static ScrollBarDisplay ScrollBarDisplay { get; set; } = ScrollBarDisplay.Visible;

    public static bool BringWindowToFrontOnClick { get; set; } = true;

    /// <summary>Component with a text "title" that shows hints; a plain area if empty.</summary>
    public static string TooltipsWindow { get; set; } = "";

    /// <summary>Component for a <see cref="Ui.PopupMenu"/> that names none.</summary>
    public static string PopupMenu { get; set; } = "";

    /// <summary>Component with a text "title" that keeps the player waiting.</summary>
    public static string ModalWaiting { get; set; } = "";
}
