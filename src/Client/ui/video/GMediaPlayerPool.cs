using Engine.Ui;

namespace Game;

/// <summary>Pools video players.</summary>
[ForScripts]
public sealed class GMediaPlayerPool : CommonPool<GMediaPlayer>
{
    /// <summary>All video players are alike, so they don't need different keys.</summary>
    const string Key = "";

    /// <param name="url">The video, if the pool is empty. Pooled video players ignore it, and also <paramref name="loop"/>.</param>
    public GMediaPlayer GetObject(GComponent component, string? url, bool loop)
    {
        if (Take(Key) is not { } idle)
            return new GMediaPlayer(component, url, loop);
        idle.BindComponent(component);
        return idle;
    }

    public override string GetUrl(GMediaPlayer obj) => Key;

    public override bool ReturnObject(GMediaPlayer? obj)
    {
        if (obj == null)
            return false;
        obj.OnPoolReturn();
        return base.ReturnObject(obj);
    }
}
