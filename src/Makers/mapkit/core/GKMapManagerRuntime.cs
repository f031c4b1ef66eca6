using Engine.Scenes;
using Game;

namespace GKMap;

/// <summary>Starts the map when an author tests it.</summary>
public sealed class GKMapManagerRuntime : Component
{
    bool playing;

    protected override void OnFrame()
    {
        if (playing == EditorState.IsPlaying)
            return;
        playing = EditorState.IsPlaying;
        if (playing)
            GKMapManager.Instance.CurMap?.RuntimeStart();
    }
}
