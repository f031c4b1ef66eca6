using System.Numerics;
using Engine;

namespace Game;

/// <summary>Things that only the local player sees, in the dark, as he loses his mind. They keep away from the light.</summary>
[ForScripts]
public class DarkCreature
{
    public const float MAX_LIGHT = 0.5f;

    readonly Stack<UnitBase> creatures = new();

    public int Count => creatures.Count;

    protected static UnitManager Units => GameApp.Instance.UnitManager;

    /// <summary>Puts another one somewhere around a point.</summary>
    /// <param name="tempId">Says what it looks like.</param>
    /// <param name="idStart">The number of the first of them.</param>
    /// <returns>None when it is too bright there.</returns>
    public virtual UnitBase? Add(Vector3 center, uint tempId, long idStart, string name, float distance)
    {
        float angle = float.DegreesToRadians(Dice.Range(0, 360));
        var place = center + new Vector3(MathF.Cos(angle), 0, -MathF.Sin(angle)) * distance;
        if (Units.GetLightAtPosition(place) > MAX_LIGHT)
            return null;
        var data = ObjectPool<UnitData>.New();
        data.UserId = idStart + Count;
        data.UserObjId = (uint)data.UserId;
        (data.Name, data.Type, data.SceneTemplateId) = (name, UnitType.Interaction, 1001);
        data.AnimScaleX = data.AnimScaleY = data.AnimScaleZ = 1;
        Dress(data, tempId);
        var unit = Units.CreateUnit<Interaction>(data, "", loop: false, percent: 0, speed: 0);
        unit.Skin!.Show = true;
        unit.Skin.Refresh();
        unit.Skin.DoAction("idle_loop", loop: true, "", "", percent: 0, speed: 1);
        unit.Skin.Position = place;
        unit.Component!.GetOrAddComponent<ShadowComponent>().Show = false;
        creatures.Push(unit);
        return unit;
    }

    /// <summary>One that light has reached goes.</summary>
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

    /// <summary>The latest goes.</summary>
    public virtual void Remove()
    {
        if (!creatures.TryPop(out var unit))
            return;
        ResetUnit(unit);
        unit.Destroy();
    }

    /// <summary>One goes, with all that came after it.</summary>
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

    /// <summary>Called before one goes.</summary>
    public virtual void ResetUnit(UnitBase unit) { }

    static void Dress(UnitData data, uint tempId)
    {
        var tables = DBManager.Getinstance();
        data.Prefab = tables.GetResprefab2templateList().GetName((int)tempId);
        if (!tables.GetResanimAsset_defaultList().LocalAnimAsset.TryGetValue(data.Prefab, out var look))
            return;
        (data.Build, data.Bank) = (look.RawData.Build, look.RawData.Bank);
        data.AssetsAnim.AddRange(look.AnimAssets.Select(static name => name.ToLowerInvariant()));
    }
}
