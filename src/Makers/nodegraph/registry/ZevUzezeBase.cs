/*
 * Holds the values that describe how the graph editor looks, along with its style names and file
 * paths. It has no logic: the initial values here are the defaults, and ZevUzezeSettings creates
 * one instance before it reads the saved settings. The defaults therefore stay in use when there
 * is no settings resource.
 */
using Engine.Graphics;

namespace ZERur;

/// <summary>The sizes, colours and paths of the graph editor.</summary>
public sealed class ZevUzezeBase
{
    public int MenuItemPriority = 900;
    /// <summary>
    /// The largest size is exactly twice the smallest, 1920 by 1280 against 960 by 640, so both
    /// have the ratio 3:2. Changing a single number breaks that.
    /// </summary>
    public int _minWidth = 960;
    public int _minHeight = 640;
    public int _maxWidth = 1920;
    public int _maxHeight = 1280;
    public int _lineHeight = 20;
    public int _informationWidth = 240;
    public int _layoutSpace = 4;
    public int _infoMaxLineChar = 25;
    public int _charWidth = 12;
    public int _charHeight = 16;
    public int _nodeMinWidth = 80;
    public int _nodeMinHeight = 30;
    public int _commentIndent = 3;
    public Color _bgColor = new(0.9f, 0.9f, 0.9f);
    /// <summary>
    /// This colour and all that follow start as the same grey, so the kinds of nodes and the
    /// selection can't be told apart by the defaults alone.
    /// </summary>
    public Color _fgColor = new(0.6f, 0.6f, 0.6f);
    public Color _actionColor = new(0.6f, 0.6f, 0.6f);
    public Color _conditionColor = new(0.6f, 0.6f, 0.6f);
    public Color _decorationColor = new(0.6f, 0.6f, 0.6f);
    public Color _groupColor = new(0.6f, 0.6f, 0.6f);
    public Color _virtualColor = new(0.6f, 0.6f, 0.6f);
    public Color _selectionColor = new(0.6f, 0.6f, 0.6f);
    public Color _selectionOutputColor = new(0.6f, 0.6f, 0.6f);
    public Color _selectionInputColor = new(0.6f, 0.6f, 0.6f);
    public Color _addBgColor = new(0.6f, 0.6f, 0.6f);
    public Color _removeBgColor = new(0.6f, 0.6f, 0.6f);
    public Color _optBgColor = new(0.6f, 0.6f, 0.6f);
    public Color _parmLinkBgColor = new(0.6f, 0.6f, 0.6f);
    public float _minScale = 1;
    public float _maxScale = 2;

    // The names of text styles:
    public string _titleStyle = "";
    public string _nodeStyle = "";
    public string _parmStyle = "";
    public string _groupNodeStyle = "";
    public string _groupLinkStyle = "";
    public string _commentStyle = "";
    public string _contentStyle = "";
    public string _descriptionStyle = "";
    public float _commentContentMargin;
    public float _linkClickOffset = 3;

    // The paths of images:
    public string _defaultIcon = "";
    public string _actionIcon = "";
    public string _conditionIcon = "";
    public string _decorationIcon = "";
    public string _activatedMark = "";
    public string _successMark = "";
    public string _failMark = "";

    public string _defaultOverlordPath = "";
    public string _defaultClientPath = "";
    public string _defaultServerPath = "";
    /// <summary>
    /// Relative and without a slash at the end, so code that appends a file name has to add the
    /// separator.
    /// </summary>
    public string localizationPath = "Assets/Utilities/ZERur/CSV/_AutoGen";
}
