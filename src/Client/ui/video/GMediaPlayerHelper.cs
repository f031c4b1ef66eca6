using Engine.Scenes;

namespace Game;

/// <summary>Added to a component with a video: pauses the video while the component is hidden.</summary>
[ForScripts]
public sealed class GMediaPlayerHelper(GMediaPlayer player) : Component
{
    protected override void OnEnabled() => player.HideOrShow(hide: false);

    protected override void OnDisabled() => player.HideOrShow(hide: true);
}
