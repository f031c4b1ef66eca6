using Game;

namespace PallixResource;

/// <summary>How units of a template show a state.</summary>
public sealed partial class ResArtActorStateConfigListImp
{
    readonly Dictionary<string, ResArtActorStateConfig> actorStateConfigDict = [];

    public override void FormatData()
    {
        foreach (var row in Rows)
            actorStateConfigDict.TryAdd($"{row.ID}_{row.ActorStateName}", row);
    }

    /// <param name="state">The number of its word.</param>
    public ResArtActorStateConfig? GetActorStateConfig(uint templateId, uint state)
    {
        string tag = DBManager.Getinstance().GetResaction_trans_animList().GetTag(state);
        return actorStateConfigDict.GetValueOrDefault($"{templateId}_{tag}");
    }
}
