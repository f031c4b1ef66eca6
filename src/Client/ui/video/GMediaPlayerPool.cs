using Engine.Ui;

namespace Game;

/// <summary>Pools video players.</summary>
[ForScripts]
public sealed class GMediaPlayerPool : CommonPool<GMediaPlayer>
{
    /// <param name="url">Only used if the pool is empty, like <paramref name="loop"/>.</param>
    public GMediaPlayer GetObject(GComponent component, string? url, bool loop)
    {
        if (Take("") is not { } idle)
            return new GMediaPlayer(component, url, loop);
        idle.BindComponent(component);
        return idle;
    }

    public override string GetUrl(GMediaPlayer obj) => "";

    public override bool ReturnObject(GMediaPlayer? obj)
    {
        if (obj == null)
            return false;
        obj.OnPoolReturn();
        return base.ReturnObject(obj);
    }
}
