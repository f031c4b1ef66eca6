using System.Numerics;
using Engine;

namespace Game;

/// <summary>Hallucinations that only the local player sees, in the dark and at low sanity. They keep away from light.</summary>
[ForScripts]
public class DarkCreature
{
    public const float MAX_LIGHT = 0.5f;

    const uint SceneTemplate = 1001;

    readonly Stack<UnitBase> creatures = new();

    public int Count => creatures.Count;

    protected static UnitManager Units => GameApp.Instance.UnitManager;

    /// <summary>Adds a creature in a random direction from a point.</summary>
    /// <param name="tempId">The template that defines its appearance.</param>
    /// <param name="idStart">The id of the first creature.</param>
    /// <returns>Null if it is too bright there.</returns>
    public virtual UnitBase? Add(Vector3 center, uint tempId, long idStart, string name, float distance)
    {
        float angle = float.DegreesToRadians(Dice.Range(0, 360));
        var position = center + new Vector3(MathF.Cos(angle), 0, -MathF.Sin(angle)) * distance;
        if (Units.GetLightAtPosition(position) > MAX_LIGHT)
            return null;
        var data = ObjectPool<UnitData>.New();
        data.UserId = idStart + Count;
        data.UserObjId = (uint)data.UserId;
        (data.Name, data.Type, data.SceneTemplateId) = (name, UnitType.Interaction, SceneTemplate);
        data.AnimScaleX = data.AnimScaleY = data.AnimScaleZ = 1;
        SetAppearance(data, tempId);
        var unit = Units.CreateUnit<Interaction>(data, "", loop: false, percent: 0, speed: 0);
        unit.Skin!.Show = true;
        unit.Skin.Refresh();
        unit.Skin.DoAction("idle_loop", loop: true);
        unit.Skin.Position = position;
        unit.Component!.GetOrAddComponent<ShadowComponent>().Show = false;
        creatures.Push(unit);
        return unit;
    }

    /// <summary>Removes a creature that stands in the light.</summary>
    public virtual void Update()
    {
        foreach (var unit in creatures)
        {
            if (unit.Skin is not { } skin || Units.GetLightAtPosition(skin.Position) <= MAX_LIGHT)
                continue;
            Remove(unit);
            return;
        }
    }

    /// <summary>Removes the latest creature.</summary>
    public virtual void Remove()
    {
        if (!creatures.TryPop(out var unit))
            return;
        ResetUnit(unit);
        unit.Destroy();
    }

    /// <summary>Removes a creature and all that were added after it.</summary>
    public virtual void Remove(UnitBase unit)
    {
        while (creatures.TryPeek(out var latest))
        {
            Remove();
            if (latest == unit)
                return;
        }
    }

    public virtual void Destroy()
    {
        while (Count > 0)
            Remove();
    }

    /// <summary>Called before a creature is destroyed.</summary>
    public virtual void ResetUnit(UnitBase unit) { }

    static void SetAppearance(UnitData data, uint tempId)
    {
        var tables = DBManager.Getinstance();
        data.Prefab = tables.GetResprefab2templateList().GetName((int)tempId);
        if (!tables.GetResanimAsset_defaultList().LocalAnimAsset.TryGetValue(data.Prefab, out var asset))
            return;
        (data.Build, data.Bank) = (asset.RawData.Build, asset.RawData.Bank);
        data.AssetsAnim.AddRange(asset.AnimAssets.Select(static name => name.ToLowerInvariant()));
    }
}
