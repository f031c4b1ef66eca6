using System.Globalization;

namespace Game;

/// <summary>
/// Repeats a list of stories until the combo is ended or its end condition is met. It can have a start story and an end story.
/// </summary>
[ForScripts]
public sealed class StoryCombo(StoryManager stories)
{
    readonly List<int> repeatedStories = [];
    int endStory;
    int storyPlaying;
    int storyComboID;
    int playingIndex;
    Action? storyComboCallBack;
    ConditionBase? endCondition;
    NextStep nextStep;

    /// <summary>The queued end story.</summary>
    EventNodeBase? queued;

    /// <summary>Whether <see cref="storyPlaying"/> hasn't started yet, because another story is still playing.</summary>
    bool waits;

    /// <summary>The step after the current story.</summary>
    enum NextStep
    {
        Loop,
        EndStory,
        Finish,
    }

    public bool InStoryCombo => storyPlaying != 0;

    /// <param name="callback">Called when the combo has ended.</param>
    public void StartStoryCombo(int comboId, Action? callback)
    {
        if (storyComboID != 0 || DBManager.Getinstance().GetResStoryCombo(comboId) is not { } row)
            return;
        Reset();
        (storyComboID, storyComboCallBack, endStory) = (comboId, callback, row.EndStory);
        repeatedStories.AddRange(row.Storys.Split(',')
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
        nextStep = Exists(endStory) ? NextStep.EndStory : NextStep.Finish;
        Skip();
    }

    /// <summary>Skips the current story, and ends the combo without its end story.</summary>
    public void EndStoryComboForce()
    {
        int combo = storyComboID;
        if (combo == 0)
            return;
        nextStep = NextStep.Finish;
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
        if (nextStep == NextStep.EndStory)
        {
            nextStep = NextStep.Finish;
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

    /// <summary>Plays the next story of the list. The first call plays the second story.</summary>
    void LoopStory()
    {
        if (repeatedStories.Count == 0)
        {
            OnEndStoryCombo();
            return;
        }
        playingIndex = (playingIndex + 1) % repeatedStories.Count;
        Play(repeatedStories[playingIndex]);
    }

    void NextStoryInCombo()
    {
        waits = false;
        if (storyComboID == 0)
            return;
        switch (nextStep)
        {
            case NextStep.Loop:
                LoopStory();
                break;
            case NextStep.EndStory:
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
        repeatedStories.Clear();
        endCondition?.Destroy();
        (endStory, storyPlaying, storyComboID, playingIndex, waits) = (0, 0, 0, 0, false);
        (storyComboCallBack, endCondition, queued, nextStep) = (null, null, null, NextStep.Loop);
    }
}
