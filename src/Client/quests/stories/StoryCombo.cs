using System.Globalization;

namespace Game;

/// <summary>
/// A row of stories that are told again and again, with one before and one after, until somebody ends it or its condition holds.
/// </summary>
[ForScripts]
public sealed class StoryCombo(StoryManager player)
{
    readonly List<int> storys = [];
    int endStory;
    int storyPlaying;
    int storyComboID;
    int playingIndex;
    Action? storyComboCallBack;
    ConditionBase? endCondition;
    LaterStoryTypeE storyLater;

    /// <summary>The end story, until it is the player's turn to see it.</summary>
    EventNodeBase? queued;

    /// <summary>Another story was in the way.</summary>
    bool waits;

    enum LaterStoryTypeE
    {
        Loop,
        End,
        None,
    }

    public bool InStoryCombo => storyPlaying != 0;

    /// <param name="callback">Called when it has ended.</param>
    public void StartStoryCombo(int comboId, Action? callback)
    {
        if (storyComboID != 0 || DBManager.Getinstance().GetResStoryCombo(comboId) is not { } row)
            return;
        Reset();
        (storyComboID, storyComboCallBack, endStory) = (comboId, callback, row.EndStory);
        storys.AddRange(row.Storys.Split(',')
            .Select(static piece => int.TryParse(piece, CultureInfo.InvariantCulture, out int story) ? story : 0).Where(IsThere));
        GameEvents.Story_Msg_End_Rsp.Add(OnAnyStoryEnd);
        if (IsThere(row.StartStory))
            Play(row.StartStory);
        else
            LoopStory();
        endCondition = ConditionFactory.FactoryCondition(row.EndCondition);
    }

    /// <summary>The story that plays is cut short, and the last one is told.</summary>
    public void EndStoryCombo(int comboId)
    {
        if (comboId == 0 || comboId != storyComboID)
            return;
        storyLater = IsThere(endStory) ? LaterStoryTypeE.End : LaterStoryTypeE.None;
        Skip();
    }

    public void EndStoryComboForce()
    {
        int combo = storyComboID;
        if (combo == 0)
            return;
        storyLater = LaterStoryTypeE.None;
        Skip();

        // Who was called back may have begun another one.
        if (storyComboID == combo)
            Reset();
    }

    public void Update()
    {
        if (storyPlaying != endStory && endCondition?.CheckCondition() == true)
            EndStoryComboForce();
    }

    /// <summary>The player is in a room again. Losing the connection has emptied the queue, and the combo would never end.</summary>
    internal void PlayAgain()
    {
        if (queued?.Dropped == true)
            queued = player.PushStoryEvent(endStory, NextStoryInCombo);
    }

    static bool IsThere(int story) => story != 0 && DBManager.Getinstance().GetResStory(story) != null;

    /// <summary>Whoever waits doesn't hear of the end of a story.</summary>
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
            queued = player.PushStoryEvent(story, NextStoryInCombo);
        }
        else
        {
            waits = !player.StartStory(story, NextStoryInCombo);
        }
    }

    void OnAnyStoryEnd(int story)
    {
        if (waits)
            waits = !player.StartStory(storyPlaying, NextStoryInCombo);
    }

    /// <summary>The second comes first, and the first after the last.</summary>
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
