using System.Globalization;
using Game;

namespace PallixResource;

public sealed partial class Rescli_effectListImp
{
    public override void FormatData()
    {
        foreach (var row in Rows.Where(row => row.Mutitype != ""))
            row.ConditionMapping = [.. row.Mutitype.Split('%', StringSplitOptions.RemoveEmptyEntries)];
    }
}

/// <summary>The sounds of units by prefab and state, such as "hare#run".</summary>
public sealed partial class Resprefab_state_audioListImp
{
    public Dictionary<string, Resprefab_state_audio> ConfigDic { get; set; } = [];

    public override void FormatData()
    {
        foreach (var row in Rows)
        {
            if (row.Onenter != "")
                ExtractTimelineInfo(row.OnEnterAudios = [], row.Onenter);
            if (row.Onexit != "")
                ExtractTimelineInfo(row.OnExitAudios = [], row.Onexit);
            if (row.Timeline != "")
                ExtractTimelineInfo(row.FrameAudios = [], row.Timeline);
        }
        ConfigDic = RowsBy(row => row.PrefabState);
    }

    public void ExtractTimelineInfo(List<string> sounds, string text) => sounds.AddRange(SplitNames(text));

    /// <param name="text">Frames and sounds, such as "3#step;9#step".</param>
    public void ExtractTimelineInfo(List<FrameAudio> sounds, string text)
    {
        foreach (string entry in SplitNames(text))
        {
            if (entry.Split('#') is not [var frame, var sound, ..])
                continue;
            _ = int.TryParse(frame, NumberStyles.Integer, CultureInfo.InvariantCulture, out int number);
            sounds.Add(new FrameAudio { KeyFrame = number, AudioPath = sound });
        }
    }
}

/// <summary>Loops that may play for as long as they are needed. All other sounds are stopped after some seconds.</summary>
public sealed partial class Ressound_whitenameListImp
{
    /// <summary>The full paths of these loops.</summary>
    public List<string> soundLst = [];

    public override void FormatData() => soundLst = [.. Rows.Select(row => SoundManager.Instance.getEventPathName(row.Name))];
}

/// <summary>Ids for the names of loops that the server starts and stops.</summary>
public sealed partial class RessoundkeystringListImp
{
    public string? GetSound(int id) => Find(id)?.Sound;
}

/// <summary>Ids for the sounds that the server plays.</summary>
public sealed partial class RessoundstringListImp
{
    public string? GetSound(int id) => Find(id)?.Sound;
}
