using Engine.Scenes;

namespace Game;

/// <summary>Beside a component with a video: tells its player whether anybody can see it.</summary>
[ForScripts]
public sealed class GMediaPlayerHelper(GMediaPlayer player) : Component
{
    protected override void OnEnabled() => player.HideOrShow(false);

    protected override void OnDisabled() => player.HideOrShow(true);
}
