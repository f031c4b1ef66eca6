using System.Globalization;

namespace Game;

/// <summary>
/// Repeats a list of stories until the combo is ended or its condition holds. It can have a start story and an end story.
/// </summary>
[ForScripts]
public sealed class StoryCombo(StoryManager stories)
{
    readonly List<int> storys = [];
    int endStory;
    int storyPlaying;
    int storyComboID;
    int playingIndex;
    Action? storyComboCallBack;
    ConditionBase? endCondition;
    LaterStoryTypeE storyLater;

    /// <summary>The queued end story.</summary>
    EventNodeBase? queued;

    /// <summary>Whether the next story waits until another one has ended.</summary>
    bool waits;

    enum LaterStoryTypeE
    {
        Loop,
        End,
        None,
    }

    public bool InStoryCombo => storyPlaying != 0;

    /// <param name="callback">Called when the combo has ended.</param>
    public void StartStoryCombo(int comboId, Action? callback)
    {
        if (storyComboID != 0 || DBManager.Getinstance().GetResStoryCombo(comboId) is not { } row)
            return;
        Reset();
        (storyComboID, storyComboCallBack, endStory) = (comboId, callback, row.EndStory);
        storys.AddRange(row.Storys.Split(',')
            .Select(static piece => int.TryParse(piece, CultureInfo.InvariantCulture, out int story) ? story : 0).Where(Exists));
        GameEvents.Story_Msg_End_Rsp.Add(OnAnyStoryEnd);
        if (Exists(row.StartStory))
            Play(row.StartStory);
        else
            LoopStory();
        endCondition = ConditionFactory.FactoryCondition(row.EndCondition);
    }

    /// <summary>Skips the current story, and plays the end story.</summary>
    public void EndStoryCombo(int comboId)
    {
        if (comboId == 0 || comboId != storyComboID)
            return;
        storyLater = Exists(endStory) ? LaterStoryTypeE.End : LaterStoryTypeE.None;
        Skip();
    }

    public void EndStoryComboForce()
    {
        int combo = storyComboID;
        if (combo == 0)
            return;
        storyLater = LaterStoryTypeE.None;
        Skip();

        // The callback may have started another combo.
        if (storyComboID == combo)
            Reset();
    }

    public void Update()
    {
        if (storyPlaying != endStory && endCondition?.CheckCondition() == true)
            EndStoryComboForce();
    }

    /// <summary>Queues the end story again if a lost connection has cleared the queue. Otherwise, the combo would never end.</summary>
    internal void OnRoomEntered()
    {
        if (queued?.Dropped == true)
            queued = stories.PushStoryEvent(endStory, NextStoryInCombo);
    }

    static bool Exists(int story) => story != 0 && DBManager.Getinstance().GetResStory(story) != null;

    /// <summary>Skips the current story. If it hasn't started yet, nothing reports its end, so the next one follows directly.</summary>
    void Skip()
    {
        if (waits || storyPlaying == 0)
            NextStoryInCombo();
        else
            GameEvents.Story_Msg_Skip_Story_Req.Raise();
    }

    void Play(int story)
    {
        storyPlaying = story;
        if (storyLater == LaterStoryTypeE.End)
        {
            storyLater = LaterStoryTypeE.None;
            queued = stories.PushStoryEvent(story, NextStoryInCombo);
        }
        else
        {
            waits = !stories.StartStory(story, NextStoryInCombo);
        }
    }

    void OnAnyStoryEnd(int story)
    {
        if (waits)
            waits = !stories.StartStory(storyPlaying, NextStoryInCombo);
    }

    /// <summary>Plays the next story of the list. The combo begins with the second one.</summary>
    void LoopStory()
    {
        if (storys.Count == 0)
        {
            OnEndStoryCombo();
            return;
        }
        playingIndex = (playingIndex + 1) % storys.Count;
        Play(storys[playingIndex]);
    }

    void NextStoryInCombo()
    {
        waits = false;
        if (storyComboID == 0)
            return;
        switch (storyLater)
        {
            case LaterStoryTypeE.Loop:
                LoopStory();
                break;
            case LaterStoryTypeE.End:
                Play(endStory);
                break;
            default:
                OnEndStoryCombo();
                break;
        }
    }

    void OnEndStoryCombo()
    {
        var callback = storyComboCallBack;
        Reset();
        callback?.Invoke();
    }

    void Reset()
    {
        GameEvents.Story_Msg_End_Rsp.Remove(OnAnyStoryEnd);
        storys.Clear();
        endCondition?.Destroy();
        (endStory, storyPlaying, storyComboID, playingIndex, waits) = (0, 0, 0, 0, false);
        (storyComboCallBack, endCondition, queued, storyLater) = (null, null, null, LaterStoryTypeE.Loop);
    }
}
