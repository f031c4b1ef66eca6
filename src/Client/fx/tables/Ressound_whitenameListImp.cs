using Game;

namespace PallixResource;

/// <summary>The loops that may last; others end by themselves.</summary>
public sealed partial class Ressound_whitenameListImp
{
    /// <summary>By their full paths.</summary>
    public List<string> soundLst = [];

    public override void FormatData() => soundLst = [.. Rows.Select(row => SoundManager.Instance.getEventPathName(row.Name))];
}
